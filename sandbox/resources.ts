import { createHash } from 'node:crypto';
import { uploadsIn } from './files';
import { refuse } from './routes';
import { type World, worldPart } from './world';

/** The files of `world/` by storage id. Features store the id of a picture and send its URL. */
const picturesIn = worldPart(() => new Map<string, string>());

/** Returns the storage id of a picture in `world/`. It is the same at every start. */
export function storedPicture(world: World, file: string): string {
  const hash = createHash('sha256').update(file).digest().readUIntBE(0, 6);
  const ossId = `17${String(hash).padStart(17, '0')}`;
  picturesIn(world).set(ossId, file);
  return ossId;
}

/** Returns the URL of a stored picture or an upload. Refuses unknown ids. */
export function resourceUrl(world: World, ossId: string): string {
  const file = picturesIn(world).get(ossId);
  if (file) return world.picture(file);
  const upload = uploadsIn(world).get(ossId) ?? refuse('图片不存在，请重新上传');
  return `${world.origin}/files/${ossId}/${encodeURIComponent(upload.name)}`;
}
