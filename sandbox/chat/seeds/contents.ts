/*
 * Builds the message bodies that the seeded chats are made of. The catalogue is read once, when
 * the module loads; the media methods look up an entry by a short name, take an id from
 * `storedPicture` and an address from `world.picture`, and put both into the shape of their
 * element type. Stickers, gifts and cards go through `customContent` instead.
 */
import { readFileSync, statSync } from 'node:fs';
import type { ChatElem, ImageVersion } from '../../../src/platform/chat_sdk/records';
import type { Account } from '../../accounts';
import { findGift, giftPayload } from '../../gifts/shop';
import { storedPicture } from '../../resources';
import { packs, packWith } from '../../stickers/shop';
import type { World } from '../../world';
import { customContent } from '../posts';

interface Catalogue {
  pictures: { file: string; width: number; height: number }[];
  videos: { file: string; cover: string; seconds: number; width: number; height: number }[];
  voices: { file: string; seconds: number }[];
  files: { file: string; name: string }[];
}

const folder = new URL('../../world/', import.meta.url);
const catalogue: Catalogue = JSON.parse(readFileSync(new URL('catalogue.json', folder), 'utf8'));
const sizeOf = (file: string) => statSync(new URL(file, folder)).size;

/**
 * Drops the last extension and compares the end of the path, so `duck/go` matches a path ending in
 * `/duck/go.webp`. The slash keeps `go` from matching `logo`. If two entries fit, the first wins,
 * so a name needs enough of its folder to be unique.
 */
function find<T extends { file: string }>(kind: T[], name: string): T {
  const found = kind.find(({ file }) => file.replace(/\.\w+$/, '').endsWith(`/${name}`));
  if (!found) throw new Error(`The catalogue has no ${name}`);
  return found;
}

/** Creates message contents from files of `world/`, named without folder and extension. */
export const contents = {
  text: (text: string): ChatElem => ({ elemType: 1, elem: { text } }),

  picture(world: World, name: string): ChatElem {
    const { file, width, height } = find(catalogue.pictures, name);
    const id = storedPicture(world, file);
    // All three versions point to the same file, so a client gets the same picture whichever it
    // picks.
    const version = (type: ImageVersion['type']): ImageVersion => ({
      type,
      id,
      url: world.picture(file),
      width,
      height,
      localPath: '',
    });
    return { elemType: 3, elem: { path: '', id, images: [version(0), version(1), version(2)] } };
  },

  voice(world: World, name: string): ChatElem {
    const { file, seconds } = find(catalogue.voices, name);
    const id = storedPicture(world, file);
    return { elemType: 4, elem: { path: '', id, url: world.picture(file), duration: seconds } };
  },

  // The catalogue has no measures for the cover, so the snapshot takes the width and height of the
  // video.
  video(world: World, name: string): ChatElem {
    const { file, cover, seconds, width, height } = find(catalogue.videos, name);
    return {
      elemType: 5,
      elem: {
        path: '',
        id: storedPicture(world, file),
        url: world.picture(file),
        size: sizeOf(file),
        duration: seconds,
        snapshotPath: '',
        snapshotUrl: world.picture(cover),
        snapshotWidth: width,
        snapshotHeight: height,
      },
    };
  },

  // `fileName` only finds the entry; the message carries the catalogue's `name`.
  file(world: World, fileName: string): ChatElem {
    const { file, name } = find(catalogue.files, fileName);
    const id = storedPicture(world, file);
    return { elemType: 6, elem: { path: '', id, url: world.picture(file), name, size: sizeOf(file) } };
  },

  place: (desc: string): ChatElem => ({ elemType: 7, elem: { desc } }),

  merged: (title: string, abstracts: string[]): ChatElem => ({ elemType: 10, elem: { title, abstracts } }),

  sticker(world: World, name: string): ChatElem {
    const { file } = find(
      packs.flatMap(({ items }) => items),
      name,
    );
    const packId = packWith(file).id;
    const assetId = storedPicture(world, file);
    const data = { source: 'store', packId, assetId, url: world.picture(file), hash: assetId };
    return customContent({ type: 'px_sticker', ver: 1, data }, '[表情]');
  },

  // The gift number comes from the code alone, `rose` giving `LWrose`, so two seeded gifts with
  // one code would share it.
  gift: (world: World, code: string, giver: Account, receiver: Account): ChatElem =>
    customContent(giftPayload(world, findGift(world, code), { giftNo: `LW${code}`, giver, receiver })),

  card: (type: string, data: object): ChatElem => customContent({ type, ver: 1, data }),
};
