/*
 * Draws single frames of a decoded movie. `paint` clears the canvas, sets the scale from movie
 * units to pixels and draws the sprites in order, so later ones cover earlier ones. A sprite with
 * a matte is first composed on two scratch layers. Each drawing step saves and restores the canvas
 * state, which keeps the base scale intact for the next sprite.
 */
import { cleanPath } from './path_text';
import type { Matrix, SvgaFrame, SvgaMovie, SvgaOutline, SvgaShape, SvgaSprite } from './svga_movie';

/** Passed around in place of the canvas, because Firefox returns the context of a transferred canvas only once. */
export type Pencil = OffscreenCanvasRenderingContext2D;

const isMatte = ({ imageKey }: SvgaSprite) => imageKey.endsWith('.matte');

/**
 * Gives undefined for an invisible frame, and also past the end of a sprite that has fewer frames
 * than the movie.
 */
const frameOf = (sprite: SvgaSprite, index: number): SvgaFrame | undefined => {
  const frame = sprite.frames[index];
  return frame && frame.alpha > 0 ? frame : undefined;
};

export class Painter {
  private readonly paths = new Map<string, Path2D>();
  private readonly mattes: Map<string, SvgaSprite>;

  constructor(
    private readonly movie: SvgaMovie,
    private readonly bitmaps: ReadonlyMap<string, ImageBitmap>,
  ) {
    // If several sprites share a key, the first one is the matte.
    this.mattes = new Map(movie.sprites.toReversed().map((sprite) => [sprite.imageKey, sprite]));
  }

  /** Draws a frame. `layers` are two scratch canvases of the same size. */
  paint(pencil: Pencil, layers: readonly [Pencil, Pencil], index: number) {
    this.clear(pencil);
    for (const sprite of this.movie.sprites) {
      const frame = frameOf(sprite, index);
      if (!frame || isMatte(sprite)) continue;
      // A `matteKey` that matches no sprite is ignored, and the sprite is drawn unmasked.
      const matte = sprite.matteKey && this.mattes.get(sprite.matteKey);
      if (matte) this.paintCut(pencil, layers, sprite, matte, index);
      else this.paintSprite(pencil, sprite, frame);
    }
  }

  /** Draws a sprite masked by its matte. */
  private paintCut(
    pencil: Pencil,
    [whole, form]: readonly [Pencil, Pencil],
    sprite: SvgaSprite,
    matte: SvgaSprite,
    index: number,
  ) {
    // Both layers are cleared even if a part has no visible frame. An invisible matte therefore
    // leaves `form` empty, which hides the sprite completely.
    for (const [layer, part] of [
      [whole, sprite],
      [form, matte],
    ] as const) {
      const frame = frameOf(part, index);
      this.clear(layer);
      if (frame) this.paintSprite(layer, part, frame);
    }
    // Keeps `whole` only where `form` has been painted, in proportion to its opacity. The result
    // must be finished before it is laid on the target, whose earlier sprites would be erased by
    // this mode.
    this.lay(form, whole, 'destination-in');
    this.lay(whole, pencil, 'source-over');
  }

  private lay(from: Pencil, onto: Pencil, how: GlobalCompositeOperation) {
    onto.save();
    // The layers already hold scaled pixels, so the base scale must not apply a second time.
    onto.resetTransform();
    onto.globalCompositeOperation = how;
    onto.drawImage(from.canvas, 0, 0);
    onto.restore();
  }

  private clear(pencil: Pencil) {
    const { width, height } = pencil.canvas;
    // The reset comes first so that the rectangle is measured in pixels. Afterwards a movie 750
    // wide on a canvas of 1500 is drawn at scale 2.
    pencil.resetTransform();
    pencil.clearRect(0, 0, width, height);
    pencil.scale(width / this.movie.width, height / this.movie.height);
  }

  private paintSprite(pencil: Pencil, { imageKey }: SvgaSprite, frame: SvgaFrame) {
    const { alpha, layout, transform, clip, shapes } = frame;
    const [x = 0, y = 0, width = 0, height = 0] = layout;
    pencil.save();
    // A canvas ignores an opacity above 1 and would keep the previous value.
    pencil.globalAlpha = Math.min(1, alpha);
    applyMatrix(pencil, transform);
    // Set after the transform, so the clip path moves with the sprite.
    if (clip) pencil.clip(this.path(clip));
    // A matte may use the bitmap stored without its suffix: `mask.matte` falls back to `mask`.
    const bitmap = this.bitmaps.get(imageKey) ?? this.bitmaps.get(imageKey.replace(/\.matte$/, ''));
    if (bitmap) pencil.drawImage(bitmap, x, y, width, height);
    for (const shape of shapes) this.paintShape(pencil, shape);
    pencil.restore();
  }

  private paintShape(pencil: Pencil, shape: SvgaShape) {
    const { outline, transform, fill, stroke, strokeWidth, dash } = shape;
    pencil.save();
    if (transform) applyMatrix(pencil, transform);
    const path = outline.kind === 'path' ? this.path(outline.path) : pathOf(outline);
    if (fill) {
      pencil.fillStyle = fill;
      pencil.fill(path);
    }
    if (stroke && strokeWidth > 0) {
      pencil.strokeStyle = stroke;
      pencil.lineWidth = strokeWidth;
      pencil.lineCap = shape.lineCap;
      pencil.lineJoin = shape.lineJoin;
      pencil.miterLimit = shape.miterLimit;
      // The first two numbers are the pattern and the third is its offset. Rectangles and ellipses
      // are stroked without dashes.
      if (dash && outline.kind === 'path') {
        pencil.setLineDash(dash.slice(0, 2));
        pencil.lineDashOffset = dash[2]!;
      }
      pencil.stroke(path);
    }
    pencil.restore();
  }

  /**
   * Caches by text, so a path repeated across frames is cleaned and parsed once per painter.
   */
  private path(text: string): Path2D {
    const path = this.paths.get(text) ?? new Path2D(cleanPath(text));
    this.paths.set(text, path);
    return path;
  }
}

function applyMatrix(pencil: Pencil, [a = 0, b = 0, c = 0, d = 0, x = 0, y = 0]: Matrix) {
  pencil.transform(a, b, c, d, x, y);
}

/**
 * For an ellipse, `x` and `y` are the centre and the next two numbers the radii. Negative radii
 * would make `ellipse` and `roundRect` throw, hence `Math.abs` and `Math.max`.
 */
function pathOf({ kind, numbers }: Exclude<SvgaOutline, { kind: 'path' }>): Path2D {
  const path = new Path2D();
  const [x = 0, y = 0, width = 0, height = 0, corner = 0] = numbers;
  if (kind === 'ellipse') path.ellipse(x, y, Math.abs(width), Math.abs(height), 0, 0, 2 * Math.PI);
  else path.roundRect(x, y, width, height, Math.max(0, corner));
  return path;
}
