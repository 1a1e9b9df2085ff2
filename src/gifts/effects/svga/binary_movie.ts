/*
 * Turns the bytes of the binary format into an `SvgaMovie`. Each function walks the numbered
 * fields of one message, hands nested messages to the function for their kind and skips numbers it
 * does not know. Values are collected first and combined after the walk, so a message may list its
 * different fields in any order.
 */
import {
  addFrame,
  colorOf,
  dashOf,
  type MovieParams,
  makeMovie,
  PLAIN_STYLE,
  type ReadShape,
  type SvgaFrame,
  type SvgaMovie,
  type SvgaOutline,
  type SvgaSprite,
  type SvgaStyle,
} from './svga_movie';
import { WireReader } from './wire_reader';

/**
 * The position in the list is the number in the file. A number past the end, such as 7, falls back
 * to the last entry in `readStyle`.
 */
const LINE_CAPS: readonly CanvasLineCap[] = ['butt', 'round', 'square'];
const LINE_JOINS: readonly CanvasLineJoin[] = ['miter', 'round', 'bevel'];

export function readBinaryMovie(bytes: Uint8Array<ArrayBuffer>): SvgaMovie {
  let params: MovieParams = { width: 0, height: 0, fps: 0, frameCount: 0 };
  const images: SvgaMovie['images'] = new Map();
  const sprites: SvgaSprite[] = [];
  const reader = new WireReader(bytes);
  // Each branch has to consume its value, since the reader would otherwise take the rest of it for
  // the next field. That is why unknown fields are skipped explicitly.
  reader.each((field, wireType) => {
    if (field === 2) params = readParams(reader.message());
    else if (field === 3) readImage(reader.message(), images);
    else if (field === 4) sprites.push(readSprite(reader.message()));
    else reader.skip(wireType);
  });
  return makeMovie(params, sprites, images);
}

function readParams(reader: WireReader): MovieParams {
  const params = { width: 0, height: 0, fps: 0, frameCount: 0 };
  reader.each((field, wireType) => {
    if (field === 1) params.width = reader.float();
    else if (field === 2) params.height = reader.float();
    else if (field === 3) params.fps = reader.varint();
    else if (field === 4) params.frameCount = reader.varint();
    else reader.skip(wireType);
  });
  return params;
}

/**
 * Stores the image only after the walk, when both parts are known. An entry without a key or with
 * no bytes is left out, and a repeated key replaces the earlier image.
 */
function readImage(reader: WireReader, images: SvgaMovie['images']) {
  let key: string | undefined;
  let bytes: Uint8Array<ArrayBuffer> | undefined;
  reader.each((field, wireType) => {
    if (field === 1) key = reader.text();
    else if (field === 2) bytes = reader.data();
    else reader.skip(wireType);
  });
  if (key !== undefined && bytes?.length) images.set(key, bytes);
}

function readSprite(reader: WireReader): SvgaSprite {
  const frames: SvgaFrame[] = [];
  const sprite = { imageKey: '', matteKey: '', frames };
  reader.each((field, wireType) => {
    if (field === 1) sprite.imageKey = reader.text();
    else if (field === 2) readFrame(reader.message(), frames);
    else if (field === 3) sprite.matteKey = reader.text();
    else reader.skip(wireType);
  });
  return sprite;
}

function readFrame(reader: WireReader, frames: SvgaFrame[]) {
  // Holds only the fields present in the message, so that a missing value stays distinct from a
  // zero.
  const told: Partial<Omit<SvgaFrame, 'shapes'>> = {};
  const shapes: ReadShape[] = [];
  reader.each((field, wireType) => {
    if (field === 1) told.alpha = reader.float();
    else if (field === 2) told.layout = reader.floats(4);
    else if (field === 3) told.transform = reader.floats(6);
    else if (field === 4) told.clip = reader.text();
    else if (field === 5) shapes.push(readShape(reader.message()));
    else reader.skip(wireType);
  });
  addFrame(frames, { ...told, shapes });
}

function readShape(reader: WireReader): ReadShape {
  let type = 0;
  let path = '';
  let numbers: number[] | undefined;
  let style = PLAIN_STYLE;
  let transform: number[] | undefined;
  // Fields 3 and 4 share `numbers`: five values for a rectangle, four for an ellipse. Their
  // meaning is settled by `type` after the walk.
  reader.each((field, wireType) => {
    if (field === 1) type = reader.varint();
    else if (field === 2) path = readPath(reader.message());
    else if (field === 3) numbers = reader.floats(5);
    else if (field === 4) numbers = reader.floats(4);
    else if (field === 10) style = readStyle(reader.message());
    else if (field === 11) transform = reader.floats(6);
    else reader.skip(wireType);
  });
  // Comes before the outline is built, because a shape of this type needs none.
  if (type === 3) return 'keep';
  const outline = outlineOf(type, path, numbers);
  return outline && { outline, transform, ...style };
}

/**
 * Any type other than 1 and 2 counts as a path, including the initial 0 of a message that names no
 * type. Without numbers or path text there is no outline, and `readShape` returns undefined.
 */
function outlineOf(type: number, path: string, numbers: number[] | undefined): SvgaOutline | undefined {
  if (type === 1 || type === 2) return numbers && { kind: type === 1 ? 'rect' : 'ellipse', numbers };
  return path ? { kind: 'path', path } : undefined;
}

function readPath(reader: WireReader): string {
  let path = '';
  reader.each((field, wireType) => {
    if (field === 1) path = reader.text();
    else reader.skip(wireType);
  });
  return path;
}

function readStyle(reader: WireReader): SvgaStyle {
  // A copy, because the fields are assigned below and `PLAIN_STYLE` is shared by all shapes.
  const style = { ...PLAIN_STYLE };
  // Filled from fields 7 to 9, so field 8 goes to index 1.
  const dash = [0, 0, 0];
  reader.each((field, wireType) => {
    if (field === 1) style.fill = colorOf(reader.floats(4));
    else if (field === 2) style.stroke = colorOf(reader.floats(4));
    else if (field === 3) style.strokeWidth = reader.float();
    else if (field === 4) style.lineCap = LINE_CAPS[reader.varint()] ?? 'square';
    else if (field === 5) style.lineJoin = LINE_JOINS[reader.varint()] ?? 'bevel';
    else if (field === 6) style.miterLimit = reader.float();
    else if (field >= 7 && field <= 9) dash[field - 7] = reader.float();
    else reader.skip(wireType);
  });
  return { ...style, dash: dashOf(dash) };
}
