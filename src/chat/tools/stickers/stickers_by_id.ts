import { observable } from 'mobx';
import { FetchOnce } from '@/core/session/fetch_once';
import { fetchEmojiAsset } from './sticker_api';
import type { StickerAsset } from './sticker_pack';

const stickers = observable.map<string, StickerAsset | 'failed'>({}, { deep: false });

const asked = new FetchOnce((ids) => Promise.all(ids.map(ask)));

async function ask(id: string) {
  try {
    stickers.set(id, await fetchEmojiAsset(id));
  } catch (error) {
    stickers.set(id, 'failed');
    throw error;
  }
}

/** Returns a sticker that was sent by its id alone. Undefined until loaded. */
export const stickerById = (id: string) => stickers.get(id);
export const requestSticker = (id: string) => asked.request([id]);
