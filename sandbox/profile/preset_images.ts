/*
 * Builds the lists of preset pictures from the catalogue, which is read once when the module
 * loads, and turns picture ids back into URLs. A preset gets its id from its position in one
 * combined list, avatars first, and the lookup searches that same list, so both directions agree.
 */
import { readFileSync } from 'node:fs';
import { uploadsIn } from '../files';
import { seedId } from '../seed_ids';
import type { World } from '../world';

interface Drawing {
  file: string;
}

const catalogue: { covers: Drawing[]; avatars: Drawing[] } = JSON.parse(
  readFileSync(new URL('../world/catalogue.json', import.meta.url), 'utf8'),
);

const covers = catalogue.covers.map(({ file }) => file);

/** The preset pictures by kind. */
const files = {
  avatar: catalogue.avatars.slice(-24).map(({ file }) => file),
  profile_card: covers,
  moments: [...covers].reverse(),
};
type PresetKind = keyof typeof files;

/**
 * Numbers start at 1, and covers follow the avatars: after 24 avatars, the first cover is number
 * 25.
 */
const numberOf = (file: string) =>
  seedId('presetImage', [...files.avatar, ...files.profile_card].indexOf(file) + 1);

export const presetImages = (world: World, kind: PresetKind) =>
  files[kind].map((file, index) => ({
    id: String(index + 1),
    url: world.picture(file),
    ossId: numberOf(file),
    sort: index + 1,
  }));

/** Returns the URL of an uploaded or preset picture. */
export function addressOfPicture(world: World, ossId: string): string | undefined {
  const upload = uploadsIn(world).get(ossId);
  if (upload) return `${world.origin}/files/${ossId}/${encodeURIComponent(upload.name)}`;
  const file = [...files.avatar, ...files.profile_card].find((one) => numberOf(one) === ossId);
  return file && world.picture(file);
}
