import { readObjects } from '@/core/values/list_readers';
import { type JsonObject, readInt, textOf } from '@/core/values/readers';

/** A post of the community ("动态"). */
export interface Moment {
  id: string;
  content: string;
  isVideo: boolean;
  /** How many pictures it has; `media` may hold only the first ones. */
  mediaCount: number;
  media: MomentMedia[];
}

export interface MomentMedia {
  url: string;
  coverUrl: string;
}

export const readMoment = (json: JsonObject): Moment => ({
  id: textOf(json.id),
  content: textOf(json.content),
  isVideo: textOf(json.mediaKind) === '2',
  mediaCount: readInt(json.mediaCount, 0),
  media: readObjects(json.media, readMomentMedia),
});

const readMomentMedia = (json: JsonObject): MomentMedia => ({
  url: textOf(json.url ?? json.mediaUrl),
  coverUrl: textOf(json.coverUrl),
});
