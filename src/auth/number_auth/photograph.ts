import { base64Of } from '@/core/values/keys';
import type { Png } from '@/platform/number_auth';
import { drawPng } from '@/platform/pictures';

/** A part of the page as it stands on the screen. What is not there, or cannot be drawn, has no picture. */
export async function photograph(part: HTMLElement | null, scale: number): Promise<Png> {
  if (!part?.offsetWidth) return undefined;
  try {
    return base64Of(new Uint8Array(await (await drawPng(part, scale)).arrayBuffer()));
  } catch {
    return undefined;
  }
}
