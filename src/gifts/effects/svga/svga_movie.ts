/** An animation of bitmaps and shapes, frame by frame. Sizes and places are in the movie's own units. */
export interface SvgaMovie {
  width: number;
  height: number;
  fps: number;
  frameCount: number;
  /** From the back to the front. */
  sprites: SvgaSprite[];
  /** The bytes of the bitmaps, by the sprites' `imageKey`. */
  images: Map<string, Uint8Array<ArrayBuffer>>;
}

export interface SvgaSprite {
  imageKey: string;
  /** The sprite whose form this one is cut to, by its `imageKey`; "" for none. */
  matteKey: string;
  frames: readonly SvgaFrame[];
}

export interface SvgaFrame {
  /** At 0 nothing is drawn. */
  alpha: number;
  /** Where the bitmap lies: x, y, width and height. */
  layout: readonly number[];
  transform: Matrix;
  /** Path data of what is to be seen of it; "" for all. */
  clip: string;
  shapes: readonly SvgaShape[];
}

/** a, b, c, d, x and y. */
export type Matrix = readonly number[];

export interface SvgaShape extends SvgaStyle {
  outline: SvgaOutline;
  transform: Matrix | undefined;
}

export type SvgaOutline =
  | { kind: 'path'; path: string }
  /** x, y, width, height and the radius of the corners. */
  | { kind: 'rect'; numbers: readonly number[] }
  /** The centre and both radii. */
  | { kind: 'ellipse'; numbers: readonly number[] };

export interface SvgaStyle {
  /** CSS colours. */
  fill: string | undefined;
  stroke: string | undefined;
  strokeWidth: number;
  lineCap: CanvasLineCap;
  lineJoin: CanvasLineJoin;
  miterLimit: number;
  /** Dash, gap and where the first dash begins. */
  dash: readonly number[] | undefined;
}

const IDENTITY: Matrix = [1, 0, 0, 1, 0, 0];

export const PLAIN_STYLE: SvgaStyle = {
  fill: undefined,
  stroke: undefined,
  strokeWidth: 0,
  lineCap: 'butt',
  lineJoin: 'miter',
  miterLimit: 4,
  dash: undefined,
};

/** Most sprites are hidden most of the time, and these frames are all alike. */
const HIDDEN: SvgaFrame = { alpha: 0, layout: [0, 0, 0, 0], transform: IDENTITY, clip: '', shapes: [] };

/** "keep" stands for the shapes of the frame before. */
export type ReadShape = SvgaShape | 'keep' | undefined;

/** Adds the next frame of a sprite, of which the file only tells what is not as usual. */
export function addFrame(
  frames: SvgaFrame[],
  { shapes: read, ...told }: Partial<Omit<SvgaFrame, 'shapes'>> & { shapes: readonly ReadShape[] },
) {
  const own = read.filter((shape) => typeof shape === 'object');
  const shapes = !own.length && read.includes('keep') ? (frames.at(-1)?.shapes ?? []) : own;
  frames.push(told.alpha || shapes.length ? { ...HIDDEN, ...told, shapes } : HIDDEN);
}

/** A CSS colour from red, green, blue and alpha between 0 and 1; none for a transparent one. */
export function colorOf(channels: readonly number[]): string | undefined {
  const [red, green, blue, alpha = 0] = channels.map((part) =>
    Math.round(Math.min(1, Math.max(0, part)) * 255),
  );
  return alpha ? `rgb(${red} ${green} ${blue} / ${alpha / 255})` : undefined;
}

export const dashOf = ([dash = 0, gap = 0, phase = 0]: readonly number[]) =>
  dash > 0 ? [dash, Math.max(0, gap), phase] : undefined;

/** What a file says of the whole movie. */
export type MovieParams = Pick<SvgaMovie, 'width' | 'height' | 'fps' | 'frameCount'>;

/** Puts right what a file leaves out, or claims wrongly. */
export function makeMovie(
  { fps, frameCount, ...size }: MovieParams,
  sprites: SvgaSprite[],
  images: SvgaMovie['images'],
): SvgaMovie {
  const longest = Math.max(0, ...sprites.map(({ frames }) => frames.length));
  return {
    ...size,
    fps: fps > 0 ? fps : 20,
    // After its last frame a movie would only keep the user waiting.
    frameCount: frameCount >= 1 ? Math.min(frameCount, longest) : longest,
    sprites,
    images,
  };
}
