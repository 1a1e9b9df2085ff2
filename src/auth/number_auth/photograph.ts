import type { Png } from '@/platform/number_auth';

/** A part of the page as it stands on the screen. What is not there, or cannot be drawn, has no picture. */
export async function photograph(part: HTMLElement | null, scale: number): Promise<Png> {
  if (!part?.offsetWidth) return undefined;
  try {
    const { domToBlob } = await import('modern-screenshot');
    const style = { margin: '0' };
    const blob = await domToBlob(part, { type: 'image/png', scale, style, font: false });
    return new Uint8Array(await blob.arrayBuffer());
  } catch {
    return undefined;
  }
}
