/*
 * Detects the packaging of an animation by its first bytes, unpacks it and passes the content to
 * the binary or the JSON reader. Whatever the route, `parseSvga` finally removes entries that are
 * not bitmaps and reports failures as one error type.
 */
import { readBinaryMovie } from './binary_movie';
import { readJsonMovie } from './json_movie';
import type { SvgaMovie } from './svga_movie';
import { inflate, unzip } from './unpack';

class SvgaFormatError extends Error {
  override name = 'SvgaFormatError';
}

type Bytes = Uint8Array<ArrayBuffer>;

/** Parses an SVGA file of any version. Throws an `SvgaFormatError`. */
export async function parseSvga(bytes: Bytes): Promise<SvgaMovie> {
  if (bytes.length < 4) throw new SvgaFormatError('Not an SVGA file: too small');
  try {
    const movie = await readMovie(bytes);
    for (const [key, image] of movie.images) if (!isBitmap(image)) movie.images.delete(key);
    return movie;
  } catch (cause) {
    // Errors that already have this type keep their specific message, others become the cause of a
    // general one.
    throw cause instanceof SvgaFormatError ? cause : new SvgaFormatError('Failed to parse SVGA', { cause });
  }
}

const startsWith = (bytes: Bytes, ...start: number[]) => start.every((byte, index) => bytes[index] === byte);

async function readMovie(bytes: Bytes): Promise<SvgaMovie> {
  if (startsWith(bytes, 0x50, 0x4b, 3, 4)) return readArchive(await unzip(bytes));
  return readBinaryMovie(bytes[0] === 0x78 ? await inflate(bytes, 'deflate') : bytes);
}

function readArchive(files: Map<string, Bytes>): SvgaMovie {
  const binary = files.get('movie.binary');
  const spec = files.get('movie.spec');
  if (binary) {
    // Removed so that the loop below does not store the movie itself as an image.
    files.delete('movie.binary');
    const movie = readBinaryMovie(binary);
    for (const [name, file] of files) {
      // The key ends at the first dot, so `rose.min.png` becomes `rose`. An image inside the movie
      // takes precedence over a file with the same key.
      const key = name.replace(/\..*/, '');
      if (!movie.images.has(key)) movie.images.set(key, file);
    }
    return movie;
  }
  if (!spec) throw new SvgaFormatError('ZIP has neither movie.binary nor movie.spec');
  // With `fatal`, malformed UTF-8 throws instead of turning into replacement characters.
  const text = new TextDecoder('utf-8', { fatal: true }).decode(spec);
  return readJsonMovie(JSON.parse(text), (name) => files.get(name));
}

/** PNG, JPEG, GIF or WebP. Sounds in the file are ignored. */
const isBitmap = (bytes: Bytes) =>
  bytes.length >= 12 &&
  /^(\x89PNG|\xff\xd8\xff|GIF|RIFF.{4}WEBP)/s.test(String.fromCharCode(...bytes.subarray(0, 12)));
