import { LocalFile } from '@/platform/files';

const HEADER_BYTES = 32;
const HEIC_BRANDS = ['heic', 'heix', 'hevc', 'mif1', 'msf1'];
const VIDEO_TYPES = ['mp4', 'mov', '3gp', 'mkv', 'webm', 'avi'];

/**
 * Detects the type from a file's first bytes and returns its extension. Undefined if it is not a picture,
 * video or PDF.
 */
export async function detectMediaType(file: LocalFile): Promise<string | undefined> {
  const bytes = await file.bytes(0, HEADER_BYTES).catch(() => new Uint8Array());
  const header = String.fromCharCode(...bytes);
  if (header.startsWith('\xff\xd8\xff')) return 'jpg';
  if (header.startsWith('\x89PNG')) return 'png';
  if (header.startsWith('GIF8')) return 'gif';
  if (header.includes('%PDF')) return 'pdf';
  if (header.startsWith('RIFF')) return { WEBP: 'webp', 'AVI ': 'avi' }[header.slice(8, 12)];
  if (header.startsWith('\x1a\x45\xdf\xa3')) return header.toLowerCase().includes('webm') ? 'webm' : 'mkv';
  return header.slice(4, 8) === 'ftyp' ? typeOfBrand(header.slice(8, 12).toLowerCase()) : undefined;
}

function typeOfBrand(brand: string): string {
  if (brand.startsWith('qt')) return 'mov';
  if (brand.startsWith('3g')) return '3gp';
  if (HEIC_BRANDS.includes(brand)) return 'heic';
  return brand === 'avif' ? 'avif' : 'mp4';
}

/** Checks the content first, and the name only if the type is unknown. */
export async function isVideoFile(file: LocalFile): Promise<boolean> {
  const type = await detectMediaType(file);
  return type ? VIDEO_TYPES.includes(type) : /\.(mp4|mov|m4v|avi|mkv|webm)$/i.test(file.name);
}

const extensionOf = (name: string) => /\.([^.]*)$/.exec(name)?.[1]?.toLowerCase().replace('jpeg', 'jpg');

/** Renames a file to match its content, since phones choose the app by the extension. */
export function withExtension(file: LocalFile, extension: string | undefined): LocalFile {
  if (!extension || extensionOf(file.name) === extension) return file;
  return LocalFile.from(file, `${file.name.replace(/\.[^.]*$/, '')}.${extension}`);
}
