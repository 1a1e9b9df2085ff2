/*
 * Builds an `SvgaMovie` from parsed JSON and the image files that the caller can look up. Nothing
 * about the input is taken for granted: small helpers replace a missing list by an empty one and
 * give numbers a default. Sprites, frames and shapes are then converted from the outside in, to
 * the structures that the binary reader also produces.
 */
import { exactTextOf, isJsonObject, type JsonObject, objectOf, readDouble } from '@/core/values/readers';
import {
  addFrame,
  colorOf,
  dashOf,
  type Matrix,
  makeMovie,
  PLAIN_STYLE,
  type ReadShape,
  type SvgaFrame,
  type SvgaMovie,
  type SvgaSprite,
  type SvgaStyle,
} from './svga_movie';

/** Reads the older format, with the movie as JSON and the bitmaps as separate files. */
export function readJsonMovie(
  spec: unknown,
  findFile: (name: string) => Uint8Array<ArrayBuffer> | undefined,
): SvgaMovie {
  const { movie: about, images: names, sprites } = objectOf(spec);
  const { viewBox, fps, frames } = objectOf(about);
  const [width = 0, height = 0] = numbersOf(viewBox, 'width', 'height');
  const images: SvgaMovie['images'] = new Map();
  for (const [key, name] of Object.entries(objectOf(names))) {
    // With the key `rose` and the name `img_1`, this tries `img_1`, `img_1.png` and `rose.png`. If
    // none exists, the movie simply lacks that image.
    const bytes = findFile(exactTextOf(name)) ?? findFile(`${name}.png`) ?? findFile(`${key}.png`);
    if (bytes) images.set(key, bytes);
  }
  // JSON numbers may have fractions, so a rate of 19.6 becomes 20. The defaults are 20 frames per
  // second and no frames.
  return makeMovie(
    { width, height, fps: Math.round(readDouble(fps, 20)), frameCount: Math.round(readDouble(frames, 0)) },
    listOf(sprites).map(readSprite),
    images,
  );
}

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);
const textIn = (value: unknown) => (typeof value === 'string' ? value : '');

/**
 * The result follows the order of `names`. Callers depend on it, since layouts and outlines are
 * later read by position.
 */
const numbersOf = (value: unknown, ...names: string[]) =>
  names.map((name) => readDouble(objectOf(value)[name], 0));

/**
 * Missing parts come from the identity matrix, so `{ tx: 5 }` becomes [1, 0, 0, 1, 5, 0] and only
 * moves the sprite.
 */
const matrixOf = (value: unknown): Matrix | undefined =>
  isJsonObject(value)
    ? ['a', 'b', 'c', 'd', 'tx', 'ty'].map((name) =>
        readDouble(value[name], name === 'a' || name === 'd' ? 1 : 0),
      )
    : undefined;

function readSprite(value: unknown): SvgaSprite {
  const { imageKey, matteKey, frames: told } = objectOf(value);
  const frames: SvgaFrame[] = [];
  for (const frame of listOf(told)) readFrame(objectOf(frame), frames);
  return { imageKey: exactTextOf(imageKey), matteKey: textIn(matteKey), frames };
}

/**
 * A frame without `alpha` gets 0, which the painter treats as invisible.
 */
function readFrame({ alpha, layout, transform, clipPath, shapes }: JsonObject, frames: SvgaFrame[]) {
  const matrix = matrixOf(transform);
  addFrame(frames, {
    alpha: readDouble(alpha, 0),
    layout: numbersOf(layout, 'x', 'y', 'width', 'height'),
    ...(matrix && { transform: matrix }),
    clip: textIn(clipPath),
    shapes: listOf(shapes).map((shape) => readShape(objectOf(shape))),
  });
}

function readShape({ type, args, styles, transform }: JsonObject): ReadShape {
  if (type === 'keep') return 'keep';
  const rest = { transform: matrixOf(transform), ...readStyle(objectOf(styles)) };
  if (type === 'rect') {
    // The corner radius must stay fifth, where the painter expects it after the width and height.
    const numbers = numbersOf(args, 'x', 'y', 'width', 'height', 'cornerRadius');
    return { outline: { kind: 'rect', numbers }, ...rest };
  }
  if (type === 'ellipse') {
    return {
      outline: { kind: 'ellipse', numbers: numbersOf(args, 'x', 'y', 'radiusX', 'radiusY') },
      ...rest,
    };
  }
  // Every remaining type is read as a path, and one without path text yields no shape.
  const path = textIn(objectOf(args).d);
  return path ? { outline: { kind: 'path', path }, ...rest } : undefined;
}

/**
 * Names outside the two short lists, `butt` and `miter` among them, take the value of the plain
 * style. A dash needs at least two numbers.
 */
const readStyle = (styles: JsonObject): SvgaStyle => ({
  fill: readColor(styles.fill),
  stroke: readColor(styles.stroke),
  strokeWidth: readDouble(styles.strokeWidth, 0),
  lineCap: oneOf(styles.lineCap, ['round', 'square'], PLAIN_STYLE.lineCap),
  lineJoin: oneOf(styles.lineJoin, ['round', 'bevel'], PLAIN_STYLE.lineJoin),
  miterLimit: readDouble(styles.miterLimit, PLAIN_STYLE.miterLimit),
  dash: listOf(styles.lineDash).length >= 2 ? dashOf(channelsOf(styles.lineDash)) : undefined,
});

const channelsOf = (value: unknown) => listOf(value).map((part) => readDouble(part, 0));

/**
 * Fewer than four channels mean no colour, so [1, 0, 0] paints nothing. Extra channels are cut
 * off.
 */
const readColor = (value: unknown) =>
  listOf(value).length >= 4 ? colorOf(channelsOf(value).slice(0, 4)) : undefined;

const oneOf = <T extends string>(value: unknown, names: readonly T[], fallback: T): T =>
  names.find((name) => name === value) ?? fallback;
