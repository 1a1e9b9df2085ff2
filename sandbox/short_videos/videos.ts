import { readFileSync } from 'node:fs';
import type { Account } from '../accounts';
import { demoPhones } from '../accounts';
import { accountWith } from '../control';
import { seedId } from '../seed_ids';
import { type World, worldPart } from '../world';

/** A short video ("星秀") as sent to the app. Missing fields have defaults there. */
interface ShortVideo {
  id?: string;
  videoUrl: string;
  coverUrl?: string;
  author?: string;
  title?: string;
  likeCount?: number;
}

interface CatalogueVideo {
  file: string;
  cover: string;
  title: string;
  author: string;
}

const catalogue: { videos: CatalogueVideo[] } = JSON.parse(
  readFileSync(new URL('../world/catalogue.json', import.meta.url), 'utf8'),
);

const moreTitles = [
  '刚刚好的一天，从这首歌开始，到你上线为止，中间只隔着一杯奶茶和两局排位',
  '今晚不冲分，只想慢慢玩',
  '把喜欢的瞬间都存下来',
  '等一个会听指挥的你',
];

/** A URL that never responds. */
export const SILENT_VIDEO = '/short-videos/silent.mp4';

/**
 * The videos repeat under different titles. They include one without an id, one without author and cover, an
 * invalid one and one that never starts.
 */
export const videosIn = worldPart((world): readonly ShortVideo[] => {
  const videos = Array.from({ length: 30 }, (_, index): ShortVideo => {
    const { file, cover, title, author } = catalogue.videos[index % catalogue.videos.length]!;
    const round = Math.floor(index / catalogue.videos.length);
    return {
      id: seedId('shortVideo', index),
      videoUrl: world.picture(file),
      coverUrl: world.picture(cover),
      author,
      title: round ? moreTitles[round - 1] : title,
      likeCount: 1286 + 317 * index,
    };
  });
  videos[3] = { ...videos[3]!, id: undefined };
  videos[8] = { ...videos[8]!, author: undefined, title: undefined, coverUrl: undefined };
  videos[10] = { ...videos[10]!, videoUrl: world.picture('files/settings.zip') };
  videos[13] = { ...videos[13]!, videoUrl: `${world.origin}${SILENT_VIDEO}` };
  return videos;
});

/** The number of videos sent to each user. */
const seenIn = worldPart(() => new Map<string, number>());

/** Returns the next video for the user, starting again after the last. */
export function nextVideo(world: World, { id }: Account): ShortVideo {
  const videos = videosIn(world);
  const seen = seenIn(world).get(id) ?? 0;
  seenIn(world).set(id, seen + 1);
  return videos[seen % videos.length]!;
}

interface FavouriteVideo extends ShortVideo {
  resourceId: string;
}

/** The favourite videos by account id, latest first. */
export const favouriteVideosIn = worldPart((world): Map<string, FavouriteVideo[]> => {
  const favourites = [1, 5, 2].map((index) => {
    const video = videosIn(world)[index]!;
    return { ...video, resourceId: video.id! };
  });
  return new Map([[accountWith(world, demoPhones.buyer).id, favourites]]);
});
