import { createHash } from 'node:crypto';
import { uploadsIn } from './files';
import { refuse } from './routes';
import { type World, worldPart } from './world';

/** Features save pictures under ids and send addresses. These are the files of `world/` by their id. */
const picturesIn = worldPart(() => new Map<string, string>());

/** Gives a picture of `world/` the id that an upload would have; always the same one for the same file. */
export function storedPicture(world: World, file: string): string {
  const hash = createHash('sha256').update(file).digest().readUIntBE(0, 6);
  const ossId = `17${String(hash).padStart(17, '0')}`;
  picturesIn(world).set(ossId, file);
  return ossId;
}

/** The address of a stored picture or an upload; refuses ids that nobody has stored. */
export function resourceUrl(world: World, ossId: string): string {
  const file = picturesIn(world).get(ossId);
  if (file) return world.picture(file);
  const upload = uploadsIn(world).get(ossId) ?? refuse('图片不存在，请重新上传');
  return `${world.origin}/files/${ossId}/${encodeURIComponent(upload.name)}`;
}
