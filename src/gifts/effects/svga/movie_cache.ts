/*
 * Decodes animation files into bitmaps with a `Painter`, and keeps recent results in memory. `get`
 * reuses or prepares a movie, moves it to the end of the map, then removes movies from the front
 * until both limits are met.
 */
import { Painter } from './painter';
import { parseSvga } from './parse_svga';
import type { SvgaMovie } from './svga_movie';

/** A decoded movie. */
export interface ReadyMovie extends Pick<SvgaMovie, 'width' | 'height' | 'fps' | 'frameCount'> {
  painter: Painter;
  /** The memory used by the bitmaps. */
  bytes: number;
}

const MAX_BYTES = 64 * 1024 * 1024;
const MAX_MOVIES = 24;

/** Caches the last movies, so that a repeated gift plays at once. */
export class MovieCache {
  /** In order of use, latest last. */
  private readonly movies = new Map<string, ReadyMovie>();

  async get(key: string, file: Blob): Promise<ReadyMovie> {
    const movie = this.movies.get(key) ?? (await prepare(file));
    // Setting an existing key would keep its old place in the map, so it is deleted first.
    this.movies.delete(key);
    this.movies.set(key, movie);
    this.makeRoom();
    return movie;
  }

  private makeRoom() {
    let bytes = [...this.movies.values()].reduce((sum, movie) => sum + movie.bytes, 0);
    for (const [key, movie] of this.movies) {
      // The last movie stays even if it exceeds the limit alone, so the one just requested is
      // never evicted. With 40 MiB and then 30 MiB, the total of 70 exceeds 64 and the older movie
      // goes.
      if (this.movies.size === 1 || (bytes <= MAX_BYTES && this.movies.size <= MAX_MOVIES)) return;
      this.movies.delete(key);
      bytes -= movie.bytes;
    }
  }
}

async function prepare(file: Blob): Promise<ReadyMovie> {
  const movie = await parseSvga(new Uint8Array(await file.arrayBuffer()));
  const { width, height, fps, frameCount, images } = movie;
  // Written as a negation so that NaN is refused too.
  if (!(width > 0 && height > 0 && frameCount > 0)) throw new Error('The movie shows nothing');
  const bitmaps = new Map<string, ImageBitmap>();
  const decode = async ([key, bytes]: [string, Uint8Array<ArrayBuffer>]) => {
    bitmaps.set(key, await createImageBitmap(new Blob([bytes])));
  };
  // Bitmaps that cannot be decoded are left out.
  await Promise.allSettled([...images].map(decode));
  // The painter keeps the movie, so the encoded images would otherwise stay in memory beside the
  // bitmaps.
  images.clear();
  // Four bytes per pixel: a bitmap of 500 by 500 counts as 1,000,000.
  const bytes = [...bitmaps.values()].reduce((sum, bitmap) => sum + bitmap.width * bitmap.height * 4, 0);
  return { width, height, fps, frameCount, painter: new Painter(movie, bitmaps), bytes };
}
