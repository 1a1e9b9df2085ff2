import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { resolve, sep } from 'node:path';
import { getMimeType } from 'hono/utils/mime';
import { type World, worldPart } from './world';

/** An uploaded file, kept in memory. */
interface Upload {
  name: string;
  type: string;
  bytes: Uint8Array<ArrayBuffer>;
  hash: string;
}

export const uploadsIn = worldPart(() => new Map<string, Upload>());

/** Stores an upload. The same file gets the same id again. */
export async function keepUpload(world: World, file: File) {
  const bytes = new Uint8Array(await file.arrayBuffer());
  const type = file.type || getMimeType(file.name) || 'application/octet-stream';
  const hash = createHash('sha256').update(bytes).digest('hex');
  const known = [...uploadsIn(world)].find(([, one]) => one.hash === hash && one.name === file.name);
  const ossId = known?.[0] ?? world.newId();
  uploadsIn(world).set(ossId, { name: file.name, type, bytes, hash });
  return {
    ossId,
    fileName: file.name,
    url: `${world.origin}/files/${ossId}/${encodeURIComponent(file.name)}`,
  };
}

/**
 * Pictures on foreign servers would reveal who views them, when and from where. The address is resolved first, because
 * `/files/../` leads to any path of this server, also to one that never answers.
 */
export const isOwnFile = ({ origin }: World, url: string) =>
  URL.canParse(url) &&
  [`${origin}/files/`, `${origin}/world/`].some((folder) => new URL(url).href.startsWith(folder));

/** Browsers never run scripts of these. A type with a plus, such as image/svg+xml, is XML and may contain some. */
const SAFE_TYPE = /^((image|audio|video)\/[\w.-]+|application\/pdf|text\/plain)$/;

export function serveUpload(upload: Upload, range: string | undefined): Response {
  const isSafe = SAFE_TYPE.test(upload.type);
  const answer = serveBytes(upload.bytes, isSafe ? upload.type : 'application/octet-stream', range);
  answer.headers.set('X-Content-Type-Options', 'nosniff');
  if (!isSafe) answer.headers.set('Content-Disposition', 'attachment');
  return answer;
}

/** Undefined if there is no such file below `folder`. */
export async function serveFile(folder: string, path: string, range?: string): Promise<Response | undefined> {
  const file = resolve(folder, `.${path}`);
  if (!file.startsWith(folder + sep)) return undefined;
  const bytes = await readFile(file).catch(() => undefined);
  if (!bytes) return undefined;
  const answer = serveBytes(new Uint8Array(bytes), getMimeType(file) ?? 'application/octet-stream', range);
  answer.headers.set('Cache-Control', path.startsWith('/built/') ? FOR_EVER : FOR_A_WHILE);
  return answer;
}

/** Built files have a hash in their name. */
const FOR_EVER = 'max-age=31536000, immutable';
/** Revalidates in the background, so a changed file may arrive one visit late. */
const FOR_A_WHILE = 'max-age=600, stale-while-revalidate=604800';

/** Supports ranges, without which some players play no video. */
function serveBytes(bytes: Uint8Array<ArrayBuffer>, type: string, range: string | undefined): Response {
  const headers = { 'Content-Type': type, 'Accept-Ranges': 'bytes' };
  const [, from = '', to = ''] = /^bytes=(\d*)-(\d*)$/.exec(range ?? '') ?? [];
  if (!from && !to) return new Response(bytes, { headers });
  const start = from ? Number(from) : Math.max(0, bytes.length - Number(to));
  const end = from && to ? Math.min(Number(to), bytes.length - 1) : bytes.length - 1;
  if (start > end) return new Response(null, { status: 416, headers });
  return new Response(bytes.slice(start, end + 1), {
    status: 206,
    headers: { ...headers, 'Content-Range': `bytes ${start}-${end}/${bytes.length}` },
  });
}
