import { lookUp } from '@/core/values/readers';
import { chatSdk } from '@/platform/chat_sdk/chat_sdk';
import { elemTypes } from '@/platform/chat_sdk/records';
import { ChatOperationError, checkSdkResult } from './chat_errors';
import { chatService } from './chat_service';
import { toGroupMember } from './groups/group_reads';
import { messageChanges } from './message_news';
import type { ChatMessage } from './messages/chat_message';
import { objectIn } from './messages/json_values';
import { chatPreferences } from './preferences/chat_preferences';
import { outbox } from './sending/outbox';

const TO_TEXT = '语音转文字';
const TRANSLATE = '翻译消息';
/** Error codes of the app itself. */
const UNSUITABLE = -2;
const SWITCHED_OFF = -3;

/** Loads the group members who have read a message, or those who have not. */
export async function loadReadMembers({ id }: ChatMessage, hasRead: boolean, nextSeq = 0, count = 50) {
  const answer = await chatSdk.groupReadMembers({ msgId: id }, hasRead ? 0 : 1, nextSeq, count);
  const page = checkSdkResult(answer, hasRead ? '获取已读成员' : '获取未读成员');
  return { ...page, members: page.members.map(toGroupMember) };
}

/** Loads the messages of a merged record. */
export async function loadMergedMessages({ id }: ChatMessage): Promise<ChatMessage[]> {
  const message = chatService.findSdkMessage(id);
  if (message.elemType !== elemTypes.merged)
    throw new ChatOperationError('加载聊天记录', -1, '消息类型不正确');
  return checkSdkResult(await chatSdk.mergedMessages(message), '加载聊天记录').map(chatService.read);
}

/** Adds a transcript to a voice message. */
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

/** Adds a translation to a text message. */
export async function translateMessage({ id, kind, text }: ChatMessage): Promise<void> {
  if (!chatPreferences.translationEnabled) throw new ChatOperationError(TRANSLATE, SWITCHED_OFF);
  if (kind !== 'text' || !text.trim()) throw new ChatOperationError(TRANSLATE, UNSUITABLE);
  const answer = await chatSdk.translate([text], 'auto', chatPreferences.translationLanguage);
  const translations = checkSdkResult(answer, TRANSLATE);
  const translation = (lookUp(translations, text) ?? Object.values(translations)[0] ?? '').trim();
  if (!translation) throw new ChatOperationError(TRANSLATE, UNSUITABLE);
  await note(id, 'translatedText', translation);
}

/** Deletes a message for this user only. An unsent message is not sent any more. */
export async function deleteMessage(message: ChatMessage): Promise<void> {
  if (outbox.delete(message)) return;
  const sent = chatService.findSdkMessage(message.id);
  checkSdkResult(await chatSdk.deleteMessages([sent]), '删除本地及漫游消息');
  messageChanges.notifyRemoved(message.id);
}

/** Recalls a message for everyone. */
export async function revokeMessage({ id }: ChatMessage): Promise<void> {
  checkSdkResult(await chatSdk.revoke(chatService.findSdkMessage(id)), '撤回消息');
  messageChanges.notify(id, { status: 'revoked', revokedBy: '您' });
}

/** Stores a transcript or translation on this device only. */
async function note(id: string, key: 'voiceText' | 'translatedText', text: string) {
  const message = chatService.findSdkMessage(id);
  const localCustomData = JSON.stringify({ ...objectIn(message.localCustomData), [key]: text });
  checkSdkResult(await chatSdk.setLocalCustomData(message, localCustomData), '保存消息状态');
  chatService.read({ ...message, localCustomData });
  messageChanges.notify(id, { [key]: text });
}
