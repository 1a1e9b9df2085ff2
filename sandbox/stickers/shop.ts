/*
 * Loads the sticker packs from the catalogue once, when the module is first imported, and turns
 * packs and stickers into the records that the routes send. The catalogue is the same for every
 * world, while shelves and picture ids depend on the world passed in. `shelfOf` creates a user's
 * shelf on first use, and `packRecord` reads it to tell whether a pack is owned and on the panel.
 */
import { readFileSync } from 'node:fs';
import type { Account } from '../accounts';
import { storedPicture } from '../resources';
import { refuse } from '../routes';
import { seedId } from '../seed_ids';
import { type World, worldPart } from '../world';

interface Picture {
  file: string;
  name: string;
}

interface Pack {
  id: string;
  title: string;
  priceCents: number;
  assetType: string;
  /** All users own it from the start. */
  isGiven?: boolean;
  items: Picture[];
}

const catalogue: { stickers: (Omit<Pack, 'id'> & { pack: string })[] } = JSON.parse(
  readFileSync(new URL('../world/catalogue.json', import.meta.url), 'utf8'),
);

/** A sticker whose picture is missing. */
const broken: Picture = { file: 'stickers/pad/missing.webp', name: '走丢了' };

/**
 * The id comes from the position in the catalogue, so reordering the entries or inserting one
 * before others changes the ids of the packs behind it.
 */
export const packs: readonly Pack[] = catalogue.stickers.map(({ pack, items, ...rest }, index) => ({
  ...rest,
  id: seedId('stickerPack', index),
  items: pack === 'pad' ? [...items, broken] : items,
}));

/** Not part of any pack, so it can only be found in chats. */
const loose: Picture = { file: 'gifts/milktea.webp', name: '请你喝奶茶' };

/**
 * A flat list for lookups by id. Each picture takes the `assetType` of its pack, because pictures
 * have none of their own.
 */
const stickers = [
  ...packs.flatMap(({ items, assetType }) => items.map((item) => ({ ...item, assetType }))),
  { ...loose, assetType: 'static_webp' },
];

export const findPack = (id: string): Pack => packs.find((pack) => pack.id === id) ?? refuse('表情包已下架');

/**
 * The file must be in a pack. For any other file, such as the loose sticker's, the result is
 * undefined despite its type.
 */
export const packWith = (file: string) =>
  packs.find(({ items }) => items.some((item) => item.file === file))!;

/** Returns undefined for an unknown id. */
export function stickerById(world: World, id: string) {
  // Ids belong to a world, so they are not stored in the list but worked out for each sticker
  // until one matches.
  const sticker = stickers.find(({ file }) => storedPicture(world, file) === id);
  return sticker && stickerRecord(world, sticker);
}

const stickerRecord = (world: World, { file, name, assetType }: Picture & { assetType: string }) => {
  const id = storedPicture(world, file);
  return { id, name, assetType, ossId: world.picture(file), fileHash: id };
};

export const looseStickerId = (world: World) => storedPicture(world, loose.file);

/** The sticker packs that a user owns, and those on their emoji panel in order. */
interface Shelf {
  owned: Set<string>;
  panel: Set<string>;
}

const shelves = worldPart(() => new Map<string, Shelf>());

export function shelfOf(world: World, { id }: Account): Shelf {
  const ids = packs.filter(({ isGiven }) => isGiven).map((pack) => pack.id);
  // Two separate sets, so that taking a pack off the panel does not take it from the user.
  const shelf = shelves(world).get(id) ?? { owned: new Set(ids), panel: new Set(ids) };
  // Saved at once, because callers change the returned sets directly and the next call has to find
  // those changes.
  shelves(world).set(id, shelf);
  return shelf;
}

/**
 * A pack needs at least one picture: the first one serves as both tab and cover.
 */
export const packRecord = (world: World, me: Account, { id, title, priceCents, items }: Pack) => ({
  id,
  title,
  priceCents,
  currency: 'CNY',
  tabOssId: world.picture(items[0]!.file),
  coverOssId: world.picture(items[0]!.file),
  purchased: shelfOf(world, me).owned.has(id),
  addedToPanel: shelfOf(world, me).panel.has(id),
  status: '0',
});

export const packDetail = (world: World, me: Account, pack: Pack) => ({
  ...packRecord(world, me, pack),
  stickers: pack.items.map((item) => stickerRecord(world, { ...item, assetType: pack.assetType })),
});
