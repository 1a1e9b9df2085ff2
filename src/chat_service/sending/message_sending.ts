import { writeJson } from '@/core/network/json';
import { loadOwnDisplayInfo } from '@/core/session/current_user';
import { isSessionChange, SessionScope } from '@/core/session/session_scope';
import { chatSdk } from '@/platform/chat_sdk/chat_sdk';
import type { Message, SendOptions } from '@/platform/chat_sdk/records';
import type { LocalFile } from '@/platform/files';
import { ChatOperationError, checkSdkResult } from '../chat_errors';
import { chatService, sdkTarget } from '../chat_service';
import { type ConversationTarget, conversationIdOf } from '../conversations/conversation';
import { conversationStore } from '../conversations/conversation_store';
import { makePlayable, storeFile } from '../message_files';
import { messageChanges, newMessages } from '../message_news';
import type { ChatMessage } from '../messages/chat_message';
import { newsIn } from '../messages/message_order';
import { customSummary } from '../messages/payloads/custom_summary';
import type { Payload } from '../messages/payloads/payload';
import { buildReplyData } from '../messages/reply';
import { chatPreferences } from '../preferences/chat_preferences';
import { buildOfflinePushInfo } from './offline_push';
import { unsentMessages } from './unsent_messages';

interface PictureSize {
  width?: number;
  height?: number;
}

/** What can be sent. A picture's size in pixels keeps the place that its message takes. */
export type MessageContent =
  | { kind: 'text'; text: string; atUserIds?: readonly string[] }
  | ({ kind: 'image'; file: LocalFile } & PictureSize)
  | { kind: 'voice'; file: LocalFile; seconds: number }
  | ({ kind: 'video'; file: LocalFile; seconds: number; cover: LocalFile } & PictureSize)
  | { kind: 'file'; file: LocalFile }
  | { kind: 'custom'; payload: Payload }
  | { kind: 'forward'; message: ChatMessage };

export const MOST_MENTIONS = 30;
/** No answer in time, and nobody logged in: neither says anything against the message. */
const UNREACHABLE = [20004, 6014];

/** Nothing of an ended session goes on. */
const scope = new SessionScope(() => {});

/**
 * Makes a message that shows at once in its chat, and is still to be sent. Text, pictures and all else come
 * the same way, a card as its payload.
 */
export async function createChatMessage(
  target: ConversationTarget,
  content: MessageContent,
  quoted?: ChatMessage,
): Promise<ChatMessage> {
  const made = await scope.within(create(target, content));
  const { nickname, avatar = '' } = loadOwnDisplayInfo();
  const message = chatService.read({
    ...made,
    ...sdkTarget(target),
    conversationId: conversationIdOf(target),
    nickname,
    faceUrl: avatar,
    cloudCustomData: quoted ? JSON.stringify(buildReplyData(quoted)) : '',
  });
  const shown = { ...message, ...sizeOf(content), time: timeIn(message) };
  unsentMessages.put(shown);
  newMessages.send(shown);
  return shown;
}

const sizeOf = (content: MessageContent): PictureSize =>
  'width' in content ? { width: content.width, height: content.height } : {};

/** Of two people's clocks one is late, and an answer must not stand above its question. */
function timeIn({ conversationId, time }: ChatMessage): Date {
  const last = conversationStore.conversationById(conversationId)?.lastTime;
  return last && last > time ? last : time;
}

/** Sends a message that was created, also again after it failed: it arrives once at most. */
export const sendChatMessage = (message: ChatMessage): Promise<ChatMessage> =>
  scope.load(message.id, () => deliver(message));

async function deliver(message: ChatMessage): Promise<ChatMessage> {
  const waiting: ChatMessage = { ...message, status: 'sending', progress: 0 };
  unsentMessages.put(waiting);
  tell(waiting);
  try {
    const created = chatService.findSdkMessage(message.id);
    const answer = await scope.within(chatSdk.send(created, optionsFor(created), filesOf(created)));
    const sent = chatService.read(checkSdkResult(answer, '发送消息'));
    unsentMessages.remove(message.id);
    return tell(sent);
  } catch (error) {
    if (isSessionChange(error)) throw error;
    const failed: ChatMessage = { ...message, status: 'failed' };
    unsentMessages.put(failed, error instanceof ChatOperationError && UNREACHABLE.includes(error.code));
    tell(failed);
    throw error;
  }
}

/** For when the chat is online again. */
export function sendStranded() {
  for (const message of unsentMessages.stranded) void sendChatMessage(message).catch(() => undefined);
}

/** For cards and other single messages from outside of a chat. Without a line one waits in its chat, and goes out later. */
export async function createAndSend(target: ConversationTarget, content: MessageContent) {
  const message = await createChatMessage(target, content);
  return sendChatMessage(message).catch((error) => {
    if (isSessionChange(error) || !unsentMessages.isStranded(message)) throw error;
    return message;
  });
}

/** What to say of one from `createAndSend`: "已分享动态", unless it still waits. */
export const sentText = ({ status }: ChatMessage, done: string) =>
  status === 'sent' ? done : '网络恢复后会自动发送';

/** Tells when they can go up, if that takes a while. */
const filesOf = ({ elemType, elem }: Message) =>
  elemType === 5 && !elem.url ? scope.within(makePlayable(elem.path)) : undefined;

function tell(message: ChatMessage): ChatMessage {
  messageChanges.tell(message.id, newsIn(message));
  return message;
}

async function create(target: ConversationTarget, content: MessageContent): Promise<Message> {
  switch (content.kind) {
    case 'text':
      return createText(target, content.text, new Set(content.atUserIds));
    case 'image':
      return checkSdkResult(await chatSdk.createImage(await storeFile(content.file)), '创建图片消息');
    case 'voice':
      return checkSdkResult(
        await chatSdk.createSound(await storeFile(content.file), content.seconds),
        '创建语音消息',
      );
    case 'video':
      return createVideo(content.file, content.seconds, content.cover);
    case 'file':
      return checkSdkResult(
        await chatSdk.createFile(await storeFile(content.file), content.file.name),
        '创建文件消息',
      );
    case 'custom': {
      const data = writeJson(content.payload);
      const summary = customSummary(content.payload, data, '');
      return checkSdkResult(await chatSdk.createCustom(data, summary), '创建自定义消息');
    }
    case 'forward': {
      const forwarded = chatService.findSdkMessage(content.message.id);
      return checkSdkResult(await chatSdk.createForward(forwarded), '创建转发消息');
    }
  }
}

async function createText({ type }: ConversationTarget, text: string, atUserIds: ReadonlySet<string>) {
  if (!atUserIds.size) return checkSdkResult(await chatSdk.createText(text), '创建文本消息');
  if (type !== 'group') throw new ChatOperationError('发送 @ 消息', -1, '@ 提醒仅支持群聊');
  if (atUserIds.size > MOST_MENTIONS) throw new ChatOperationError('发送 @ 消息', -1, '一次最多提醒 30 人');
  return checkSdkResult(await chatSdk.createTextAt(text, [...atUserIds]), '创建文本消息');
}

async function createVideo(file: LocalFile, seconds: number, cover: LocalFile) {
  if (seconds < 1) throw new ChatOperationError('发送视频', -1, '视频文件异常，请重试');
  const [path, coverPath] = await Promise.all([storeFile(file), storeFile(cover)]);
  return checkSdkResult(await chatSdk.createVideo(path, seconds, coverPath), '创建视频消息');
}

function optionsFor({ conversationId, userId, groupId, cloudCustomData }: Message): SendOptions {
  const isCommunity = conversationStore.conversationById(conversationId)?.groupType === 'Community';
  return {
    ...(groupId ? { groupId } : { userId }),
    priority: 2,
    needReadReceipt: chatPreferences.showReadStatus && !isCommunity,
    cloudCustomData,
    offlinePush: buildOfflinePushInfo({ id: conversationId, type: groupId ? 'group' : 'c2c' }),
  };
}
