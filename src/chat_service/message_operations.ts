import { AppError } from '@/core/values/errors';
import { lookUp } from '@/core/values/readers';
import { chatSdk } from '@/platform/chat_sdk/chat_sdk';
import { elemTypes } from '@/platform/chat_sdk/records';
import { errorMessageOf } from '@/ui_kit/overlays/toasts';
import { ChatOperationError, checkSdkResult } from './chat_errors';
import { chatService } from './chat_service';
import type { ConversationTarget } from './conversations/conversation';
import { toGroupMember } from './groups/group_reads';
import { messageChanges } from './message_news';
import type { ChatMessage } from './messages/chat_message';
import { objectIn } from './messages/json_values';
import { chatPreferences } from './preferences/chat_preferences';
import { createAndSend } from './sending/message_sending';
import { unsentMessages } from './sending/unsent_messages';

const TO_TEXT = '语音转文字';
const TRANSLATE = '翻译消息';
/** Codes of the app's own. */
const UNSUITABLE = -2;
const SWITCHED_OFF = -3;

/** Some of the messages were forwarded, or none at all. */
export class ForwardPartialError extends AppError {
  override name = 'ForwardPartialError';

  constructor(
    readonly forwarded: number,
    readonly total: number,
    override readonly cause: unknown,
  ) {
    super(forwarded ? `已转发 ${forwarded} 条，剩余 ${total - forwarded} 条失败` : errorMessageOf(cause));
  }
}

/** Those in the group who have read a message, or have not. */
export async function loadReadMembers({ id }: ChatMessage, hasRead: boolean, nextSeq = 0, count = 50) {
  const answer = await chatSdk.groupReadMembers({ msgId: id }, hasRead ? 0 : 1, nextSeq, count);
  const page = checkSdkResult(answer, hasRead ? '获取已读成员' : '获取未读成员');
  return { ...page, members: page.members.map(toGroupMember) };
}

/** The messages inside of a merged record. */
export async function loadMergedMessages({ id }: ChatMessage): Promise<ChatMessage[]> {
  const message = chatService.findSdkMessage(id);
  if (message.elemType !== elemTypes.merged)
    throw new ChatOperationError('加载聊天记录', -1, '消息类型不正确');
  return checkSdkResult(await chatSdk.mergedMessages(message), '加载聊天记录').map(chatService.read);
}

/** Writes under a voice message what it says. */
export async function convertVoiceToText({ id }: ChatMessage): Promise<void> {
  if (!chatPreferences.voiceToTextEnabled) throw new ChatOperationError(TO_TEXT, SWITCHED_OFF);
  const message = chatService.findSdkMessage(id);
  if (message.elemType !== elemTypes.sound) throw new ChatOperationError(TO_TEXT, UNSUITABLE);
  const language = speechLanguages[chatPreferences.translationLanguage] ?? 'zh (cmn-Hans-CN)';
  const text = checkSdkResult(await chatSdk.voiceToText(message.elem.url, language), TO_TEXT).trim();
  if (!text) throw new ChatOperationError(TO_TEXT, UNSUITABLE);
  await note(id, 'voiceText', text);
}

const speechLanguages: Record<string, string> = { en: 'en-US', ja: 'ja-JP', yue: 'yue-Hant-HK' };

/** Writes the translation under a text message. */
export async function translateMessage({ id, kind, text }: ChatMessage): Promise<void> {
  if (!chatPreferences.translationEnabled) throw new ChatOperationError(TRANSLATE, SWITCHED_OFF);
  if (kind !== 'text' || !text.trim()) throw new ChatOperationError(TRANSLATE, UNSUITABLE);
  const answer = await chatSdk.translate([text], 'auto', chatPreferences.translationLanguage);
  const translations = checkSdkResult(answer, TRANSLATE);
  const translation = (lookUp(translations, text) ?? Object.values(translations)[0] ?? '').trim();
  if (!translation) throw new ChatOperationError(TRANSLATE, UNSUITABLE);
  await note(id, 'translatedText', translation);
}

/** Deletes them for this user alone. What is still on its way up reaches nobody. */
export async function deleteMessages(messages: readonly ChatMessage[]): Promise<void> {
  for (const { id } of messages) chatSdk.cancel(id);
  const sent = messages
    .filter(({ id }) => !unsentMessages.remove(id))
    .map(({ id }) => chatService.findSdkMessage(id));
  if (sent.length) checkSdkResult(await chatSdk.deleteMessages(sent), '删除本地及漫游消息');
  for (const { id } of messages) messageChanges.tellGone(id);
}

/** Takes a message back for everybody. */
export async function revokeMessage({ id }: ChatMessage): Promise<void> {
  checkSdkResult(await chatSdk.revoke(chatService.findSdkMessage(id)), '撤回消息');
  messageChanges.tell(id, { status: 'revoked', revokedBy: '您' });
}

/** Sends copies in the order of the messages, up to the first that fails. Gives them as they stand in the other chat. */
export async function forwardMessages(messages: readonly ChatMessage[], target: ConversationTarget) {
  if (messages.some(({ status }) => status !== 'sent')) throw new AppError('只能转发已发送成功的消息');
  if (messages.some(({ kind }) => kind === 'system')) throw new AppError('群系统消息不能转发');
  const forwarded: ChatMessage[] = [];
  for (const message of messages) {
    try {
      forwarded.push(await createAndSend(target, { kind: 'forward', message }));
    } catch (error) {
      throw new ForwardPartialError(forwarded.length, messages.length, error);
    }
  }
  return forwarded;
}

/** Notes stay on this device. */
async function note(id: string, key: 'voiceText' | 'translatedText', text: string) {
  const message = chatService.findSdkMessage(id);
  const localCustomData = JSON.stringify({ ...objectIn(message.localCustomData), [key]: text });
  checkSdkResult(await chatSdk.setLocalCustomData(message, localCustomData), '保存消息状态');
  chatService.read({ ...message, localCustomData });
  messageChanges.tell(id, { [key]: text });
}
