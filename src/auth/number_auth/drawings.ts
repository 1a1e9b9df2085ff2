/*
 * Paints the login button, the alert's button and the checkbox on off-screen canvases and returns
 * them as base64 pictures. The exported functions pass a paint callback to draw, which sets up the
 * scaled canvas, so they work in CSS pixels. The result is undefined if the canvas has no context
 * or yields no blob.
 */
import { base64Of } from '@/core/values/keys';
import type { Png } from '@/platform/number_auth';
import { appPalette, brandColor, brandGradient } from '@/ui_kit/theme/palette';

/* Draws the controls of the carrier's page, which puts its own texts over them. */

export type Size = [width: number, height: number];

interface ButtonLook {
  radius: number;
  /** Margin for the shadow. */
  margin?: number;
  /** Slanted like the app's login button, with a shadow. */
  slanted?: boolean;
}

const SLANT = Math.tan((7 * Math.PI) / 180);

export const drawButton = ([width, height]: Size, { radius, margin = 0, slanted }: ButtonLook) =>
  draw([width, height], (canvas) => {
    if (slanted) {
      // Shears around the middle: with a height of 78 the top moves about 4.8 to the right, the
      // bottom 4.8 to the left, and the centre stays.
      canvas.transform(1, 0, -SLANT, 1, (SLANT * height) / 2, 0);
      canvas.shadowColor = `${brandColor}4d`;
      // Canvas shadows ignore the current transform, so the pixel ratio is applied by hand.
      canvas.shadowBlur = 14 * devicePixelRatio;
      canvas.shadowOffsetY = 6 * devicePixelRatio;
    }
    fillBrand(canvas, margin, [width - 2 * margin, height - 2 * margin], radius);
  });

const BOX = 18;

export const drawCheckBox = (isChecked: boolean) =>
  draw([BOX, BOX], (canvas) => {
    if (isChecked) {
      fillBrand(canvas, 0, [BOX, BOX], 5);
      canvas.strokeStyle = '#fff';
      canvas.lineWidth = 1.8;
      canvas.lineCap = canvas.lineJoin = 'round';
      canvas.stroke(new Path2D('M4.5 9.4 7.6 12.4 13.6 6.2'));
    } else {
      canvas.strokeStyle = appPalette().textTertiary;
      canvas.beginPath();
      // Inset by half a unit, so that the line of width 1 is not cut off at the edge.
      canvas.roundRect(0.5, 0.5, BOX - 1, BOX - 1, 5);
      canvas.stroke();
    }
  });

function fillBrand(canvas: CanvasRenderingContext2D, margin: number, [width, height]: Size, radius: number) {
  const gradient = canvas.createLinearGradient(margin, 0, margin + width, 0);
  // The index serves as the stop's position, which must lie between 0 and 1. A third colour would
  // make addColorStop throw.
  brandGradient.forEach((color, index) => {
    gradient.addColorStop(index, color);
  });
  canvas.fillStyle = gradient;
  canvas.beginPath();
  canvas.roundRect(margin, margin, width, height, radius);
  canvas.fill();
}

/** A canvas in the screen's resolution. */
async function draw([width, height]: Size, paint: (canvas: CanvasRenderingContext2D) => void): Promise<Png> {
  const element = document.createElement('canvas');
  // Rounded up so that nothing is cut off: 18 at a ratio of 2.625 gives 48 pixels. A canvas
  // without pixels would yield no blob.
  element.width = Math.max(1, Math.ceil(width * devicePixelRatio));
  element.height = Math.max(1, Math.ceil(height * devicePixelRatio));
  const canvas = element.getContext('2d');
  if (!canvas) return undefined;
  canvas.scale(devicePixelRatio, devicePixelRatio);
  paint(canvas);
  const blob = await new Promise<Blob | null>((drawn) => element.toBlob(drawn));
  return blob ? base64Of(new Uint8Array(await blob.arrayBuffer())) : undefined;
}
