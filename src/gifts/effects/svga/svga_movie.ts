/** An animation of bitmaps and shapes. All sizes and positions are in the movie's own units. */
export interface SvgaMovie {
  width: number;
  height: number;
  fps: number;
  frameCount: number;
  /** In drawing order, from back to front. */
  sprites: SvgaSprite[];
  /** The encoded bitmaps by `imageKey`. */
  images: Map<string, Uint8Array<ArrayBuffer>>;
}

export interface SvgaSprite {
  imageKey: string;
  /** The `imageKey` of the sprite that masks this one, or "". */
  matteKey: string;
  frames: readonly SvgaFrame[];
}

export interface SvgaFrame {
  /** Opacity. Frames with 0 are not drawn. */
  alpha: number;
  /** The position of the bitmap: x, y, width, height. */
  layout: readonly number[];
  transform: Matrix;
  /** The clip path, "" for none. */
  clip: string;
  shapes: readonly SvgaShape[];
}

/** The values of `setTransform`: a, b, c, d, x, y. */
export type Matrix = readonly number[];

export interface SvgaShape extends SvgaStyle {
  outline: SvgaOutline;
  transform: Matrix | undefined;
}

export type SvgaOutline =
  | { kind: 'path'; path: string }
  /** x, y, width, height and corner radius. */
  | { kind: 'rect'; numbers: readonly number[] }
  /** Centre x and y, radius x and y. */
  | { kind: 'ellipse'; numbers: readonly number[] };

export interface SvgaStyle {
  /** Both are CSS colours. */
  fill: string | undefined;
  stroke: string | undefined;
  strokeWidth: number;
  lineCap: CanvasLineCap;
  lineJoin: CanvasLineJoin;
  miterLimit: number;
  /** Dash length, gap length and offset. */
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

/** Shared by all hidden frames, to save memory. */
const HIDDEN: SvgaFrame = { alpha: 0, layout: [0, 0, 0, 0], transform: IDENTITY, clip: '', shapes: [] };

/** "keep" repeats the shapes of the previous frame. */
export type ReadShape = SvgaShape | 'keep' | undefined;

/** Adds a frame to a sprite. The file omits default values. */
export function addFrame(
  frames: SvgaFrame[],
  { shapes: read, ...told }: Partial<Omit<SvgaFrame, 'shapes'>> & { shapes: readonly ReadShape[] },
) {
  const own = read.filter((shape) => typeof shape === 'object');
  const shapes = !own.length && read.includes('keep') ? (frames.at(-1)?.shapes ?? []) : own;
  frames.push(told.alpha || shapes.length ? { ...HIDDEN, ...told, shapes } : HIDDEN);
}

/** Converts RGBA values from 0 to 1 into a CSS colour. Undefined if transparent. */
export function colorOf(channels: readonly number[]): string | undefined {
  const [red, green, blue, alpha = 0] = channels.map((part) =>
    Math.round(Math.min(1, Math.max(0, part)) * 255),
  );
  return alpha ? `rgb(${red} ${green} ${blue} / ${alpha / 255})` : undefined;
}

export const dashOf = ([dash = 0, gap = 0, phase = 0]: readonly number[]) =>
  dash > 0 ? [dash, Math.max(0, gap), phase] : undefined;

/** The header of a movie. */
export type MovieParams = Pick<SvgaMovie, 'width' | 'height' | 'fps' | 'frameCount'>;

/** Creates a movie, and corrects missing or wrong values. */
export function makeMovie(
  { fps, frameCount, ...size }: MovieParams,
  sprites: SvgaSprite[],
  images: SvgaMovie['images'],
): SvgaMovie {
  const longest = Math.max(0, ...sprites.map(({ frames }) => frames.length));
  return {
    ...size,
    fps: fps > 0 ? fps : 20,
    // Without the limit, the movie would continue with empty frames.
    frameCount: frameCount >= 1 ? Math.min(frameCount, longest) : longest,
    sprites,
    images,
  };
}
