/*
 * Serves the preset chat backgrounds from the catalogue, which is read once at load. Ids are
 * positions counted from 1, so reordering the catalogue changes them.
 */
import { readFileSync } from 'node:fs';
import { storedPicture } from '../resources';
import type { Routes } from '../routes';

const { chatBackgrounds } = JSON.parse(
  readFileSync(new URL('../world/catalogue.json', import.meta.url), 'utf8'),
) as { chatBackgrounds: { file: string; name: string }[] };

export const chatBackgroundRoutes: Routes = {
  'GET /app/chatBackground/presets': ({ world }) =>
    chatBackgrounds.map(({ file }, index) => ({
      id: index + 1,
      url: world.picture(file),
      ossId: storedPicture(world, file),
    })),
};
