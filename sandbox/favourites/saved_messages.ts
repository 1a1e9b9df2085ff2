import type { Account } from '../accounts';
import { timeText, type World, worldPart } from '../world';

/** A saved chat message. It survives a recall and the deletion of the chat. */
export interface SavedMessage {
  id: string;
  msgKey: string;
  conversationId: string;
  /** 1 is a text, 3 a picture, 5 a video, 6 a file. */
  elemType: number;
  createTime: string;
  /** The URL of the backend's own copy. */
  mediaUrl: string;
  coverUrl: string;
  /** "0" while copying, "1" when done, "2" if it failed. */
  transferStatus: '0' | '1' | '2';
  [field: string]: unknown;
}

/** By account id. */
export const savedMessagesIn = worldPart(() => new Map<string, SavedMessage[]>());

/** Newest first. */
export const savedMessagesOf = (world: World, { id }: Account): readonly SavedMessage[] =>
  savedMessagesIn(world).get(id) ?? [];

/** Does nothing for a message that is already saved. */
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
