/** Gives a new colour ("#735aff") to a part of a drawing, or nothing to leave it as it was drawn. */
export type Recolor = (layer: string, group: string) => string | undefined;

interface Drawing {
  layers: { nm: string; shapes?: Shape[] }[];
}

/** What the animation format calls a shape: a group, a path or the paint for the paths around it. */
interface Shape {
  nm?: string;
  it?: Shape[];
  c?: { a: number; k: unknown };
  /** A gradient: `p` stops of position, red, green and blue, and behind them the opacities. */
  g?: { p: number; k: { k: number[] } };
}

/** Fetches a drawn animation and paints the named parts anew. Opacities stay. */
export async function fetchRecolored(src: string, recolor: Recolor): Promise<object> {
  const drawing = (await (await fetch(src)).json()) as Drawing;
  for (const layer of drawing.layers) {
    for (const group of layer.shapes ?? []) {
      const color = recolor(layer.nm, group.nm ?? '');
      if (color) paint(group, channelsOf(color));
    }
  }
  return drawing;
}

const channelsOf = (hex: string) => [1, 3, 5].map((at) => Number.parseInt(hex.slice(at, at + 2), 16) / 255);

function paint(shape: Shape, channels: number[]) {
  if (shape.c) shape.c = { a: 0, k: [...channels, 1] };
  if (shape.g) {
    for (let stop = 0; stop < shape.g.p; stop++) shape.g.k.k.splice(4 * stop + 1, 3, ...channels);
  }
  for (const part of shape.it ?? []) paint(part, channels);
}
