import { intOf, readFlag, textOf } from '@/core/values/readers';
import { makePayload, optionalTime, type Payload, readPayloadData } from './payload';

/** A post of the community that somebody shared. */
export interface MomentCard {
  momentId: string;
  authorName: string;
  authorAvatar: string;
  authorPublicId: string;
  content: string;
  mediaKind: string;
  coverUrl: string;
  mediaCount: number;
  locationName: string;
  createdAt?: Date;
  gameId: string;
  gameName: string;
  gameIconUrl: string;
  /** Eight hexadecimal digits, alpha first. */
  gameThemeColor: string;
}

/** A provider whom somebody recommends. */
export interface ProviderCard {
  /** The public user id. */
  userId: string;
  nickname: string;
  avatar: string;
  bio: string;
  imUserId: string;
  providerNo: string;
  skillText: string;
  rating: string;
  completedOrderCount: number;
}

/** The first characters of a text, and a sign when there are more. An emoji is one character. */
export function excerpt(text: string, length: number): string {
  const characters = [...text];
  return characters.length > length ? `${characters.slice(0, length).join('')}…` : text;
}

export function readMomentCard(payload: Payload): MomentCard | undefined {
  const data = readPayloadData(payload, 'px_moment');
  if (!data || !textOf(data.momentId)) return undefined;
  return {
    momentId: textOf(data.momentId),
    authorName: textOf(data.authorName),
    authorAvatar: textOf(data.authorAvatar),
    authorPublicId: textOf(data.authorPublicId),
    content: textOf(data.content),
    mediaKind: textOf(data.mediaKind),
    coverUrl: textOf(data.coverUrl),
    mediaCount: intOf(data.mediaCount),
    locationName: textOf(data.locationName),
    createdAt: optionalTime(data.createdAt, 1000),
    gameId: textOf(data.gameId),
    gameName: textOf(data.gameName),
    gameIconUrl: textOf(data.gameIconUrl),
    gameThemeColor: textOf(data.gameThemeColor),
  };
}

export const momentPayload = ({ momentId, content, createdAt, ...rest }: MomentCard): Payload =>
  makePayload(
    'px_moment',
    { momentId },
    {
      ...rest,
      content: excerpt(content.trim(), 80),
      createdAt: createdAt && Math.floor(createdAt.getTime() / 1000),
    },
  );

export function readProviderCard(payload: Payload): ProviderCard | undefined {
  const data = readPayloadData(payload, 'px_card');
  const userId = textOf(data?.userId);
  if (!data || !userId || !readFlag(textOf(data.provider))) return undefined;
  return {
    userId,
    nickname: textOf(data.nickname) || userId,
    avatar: textOf(data.avatar),
    bio: textOf(data.bio),
    imUserId: textOf(data.imUserId),
    providerNo: textOf(data.providerNo),
    skillText: textOf(data.skillText),
    rating: textOf(data.rating),
    completedOrderCount: intOf(data.completedOrderCount),
  };
}

export const providerCardPayload = ({ userId, nickname, avatar, ...rest }: ProviderCard): Payload =>
  makePayload('px_card', { userId, nickname, avatar, provider: true }, rest);
