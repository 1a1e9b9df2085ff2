import { requireJsonObject } from '@/core/network';
import { FormatError } from '@/core/values/errors';
import { readOptionalId } from '@/core/values/list_readers';
import { type JsonObject, readInt, textOf, textOr, textsIn } from '@/core/values/readers';

/** A video of the feed "星秀". */
export interface ShortVideo {
  /** Unique within the feed, where the same video can appear again. */
  key: string;
  /** Without an id, the video cannot be a favourite. */
  id: string | undefined;
  videoUrl: string;
  coverUrl: string;
  author: string;
  title: string;
  likeCount: number;
  isFavourite: boolean;
}

/** Fallbacks for missing texts. */
const AUTHORS = ['甜妹小鹿', '舞蹈小柔', '元气晴晴', '街拍阿宁', '可爱小满', '镜头里的夏夏'];
const TITLES = [
  '今天也是元气满满的一天，跟着节奏一起放松一下',
  '随手记录一段好看的舞蹈，快乐就要简单一点',
  '街角阳光刚刚好，分享一秒心动瞬间',
  '甜甜的日常碎片，刷到就是缘分',
  '穿搭和笑容都在线，给生活加一点亮色',
  '镜头里的小美好，适合睡前轻松看一看',
];

const NOTHING = '暂无短视频资源';

export function readShortVideo(data: unknown, place: number): ShortVideo {
  const json = requireJsonObject(data, NOTHING);
  const videoUrl = textOf(json.videoUrl);
  if (!videoUrl) throw new FormatError(NOTHING);
  return {
    key: String(place),
    id: readOptionalId(json.id),
    videoUrl,
    coverUrl: textOf(json.coverUrl),
    author: textOr(json.author, AUTHORS[place % AUTHORS.length]!),
    title: textOr(json.title, TITLES[place % TITLES.length]!),
    likeCount: readInt(json.likeCount, 0),
    isFavourite: json.favorited === true,
  };
}

/** A video in the list of favourites. */
export interface FavouriteShortVideo {
  /** The id of the video, not of the list's entry. */
  resourceId: string;
  coverUrl: string;
  title: string;
  author: string;
}

export const readFavouriteShortVideo = (json: JsonObject): FavouriteShortVideo =>
  textsIn(json, 'resourceId', 'coverUrl', 'title', 'author');
