import { intOf, readFlag, textOf, textsIn } from '@/core/values/readers';
import { makePayload, optionalTime, type Payload, readId, readPayloadData } from './payload';

/** A shared community post. */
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

/** A recommended provider. */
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

/** Shortens a text, and adds an ellipsis. Counts an emoji as one character. */
export function excerpt(text: string, length: number): string {
  // Cuts first, because the text may be very long and a character takes up to two code units.
  const characters = [...text.slice(0, 2 * length + 2)];
  return characters.length > length ? `${characters.slice(0, length).join('')}…` : text;
}

export function readMomentCard(payload: Payload): MomentCard | undefined {
  const data = readPayloadData(payload, 'px_moment');
  if (!data || !readId(data.momentId)) return undefined;
  return {
    ...textsIn(data, 'momentId', 'authorName', 'authorAvatar', 'authorPublicId', 'content', 'mediaKind'),
    ...textsIn(data, 'coverUrl', 'locationName', 'gameId', 'gameName', 'gameIconUrl', 'gameThemeColor'),
    mediaCount: intOf(data.mediaCount),
    createdAt: optionalTime(data.createdAt, 1000),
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
  if (!data || !readId(data.userId) || !readFlag(textOf(data.provider))) return undefined;
  return {
    ...textsIn(data, 'userId', 'avatar', 'bio', 'providerNo', 'skillText', 'rating'),
    imUserId: readId(data.imUserId),
    nickname: textOf(data.nickname) || textOf(data.userId),
    completedOrderCount: intOf(data.completedOrderCount),
  };
}

export const providerCardPayload = ({ userId, nickname, avatar, ...rest }: ProviderCard): Payload =>
  makePayload('px_card', { userId, nickname, avatar, provider: true }, rest);
