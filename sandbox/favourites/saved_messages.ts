import type { Account } from '../accounts';
import { timeText, type World, worldPart } from '../world';

/** A message that somebody keeps, also when it is recalled or its chat is gone. */
export interface SavedMessage {
  id: string;
  msgKey: string;
  conversationId: string;
  /** 1 a text, 3 a picture, 5 a video, 6 a file. */
  elemType: number;
  createTime: string;
  /** The backend's own copy of the file. */
  mediaUrl: string;
  coverUrl: string;
  /** "0" while it is copied, "1" when that is done, "2" when it failed. */
  transferStatus: '0' | '1' | '2';
  [field: string]: unknown;
}

/** By whose they are. */
export const savedMessagesIn = worldPart(() => new Map<string, SavedMessage[]>());

/** The newest first. */
export const savedMessagesOf = (world: World, { id }: Account): readonly SavedMessage[] =>
  savedMessagesIn(world).get(id) ?? [];

/** Saving a message again changes nothing. */
export function saveMessage(world: World, me: Account, sent: Record<string, unknown>): SavedMessage {
  const saved = savedMessagesOf(world, me);
  const msgKey = String(sent.msgKey);
  const known = saved.find((message) => message.msgKey === msgKey);
  if (known) return known;
  const message: SavedMessage = {
    ...sent,
    id: world.newId(),
    msgKey,
    conversationId: String(sent.conversationId),
    elemType: Number(sent.elemType),
    createTime: timeText(world.now()),
    mediaUrl: String(sent.originMediaUrl ?? ''),
    coverUrl: String(sent.originCoverUrl ?? ''),
    transferStatus: '1',
  };
  savedMessagesIn(world).set(me.id, [message, ...saved]);
  return message;
}

export function forgetMessage(world: World, me: Account, id: string) {
  savedMessagesIn(world).set(
    me.id,
    savedMessagesOf(world, me).filter((message) => message.id !== id),
  );
}
