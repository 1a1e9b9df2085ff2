import { AppError } from '@/core/values/errors';
import type { ChatAnswer } from '@/platform/chat_sdk/records';
import {
  type CodeTexts,
  clientTexts,
  friendshipTexts,
  groupTexts,
  messageTexts,
  serviceTexts,
  translationTexts,
  voiceToTextTexts,
} from './chat_error_texts';

/** Which words fit a code that means several things. */
export type ChatErrorFamily = 'general' | 'message' | 'friendship' | 'group';

/** Whoever gets one of these from a group is no longer in it, or it no longer exists. */
export const GROUP_GONE_CODES: readonly number[] = [10007, 10010, 10015];

/** Whoever asks to be let into a group is in it. */
export const ALREADY_MEMBER = 10013;

/** The chat service refused something, or the app found before asking that it cannot work. */
export class ChatOperationError extends AppError {
  override name = 'ChatOperationError';

  constructor(
    readonly operation: string,
    readonly code: number,
    readonly description = '',
    family: ChatErrorFamily = 'message',
  ) {
    super((code === -1 && description) || chatErrorText(operation, code, family));
  }
}

/** Gives what the call brought, or fails with what to tell the user. */
export function checkSdkResult<T>({ code, desc, data }: ChatAnswer<T>, operation: string): T {
  if (!code) return data as T;
  console.debug(`IM SDK 失败: op=${operation} code=${code} desc=${desc}`);
  throw new ChatOperationError(operation, code, desc);
}

/** Like `checkSdkResult`, for calls about people and groups. */
export function checkGroupResult<T>({ code, desc, data }: ChatAnswer<T>, operation: string): T {
  if (!code) return data as T;
  throw new ChatOperationError(operation, code, desc, operation.includes('群') ? 'group' : 'friendship');
}

export function chatErrorText(operation: string, code: number, family: ChatErrorFamily = 'general'): string {
  const tables = [
    clientTexts,
    serviceTexts,
    ...(operation.includes('语音转文字') ? [voiceToTextTexts] : []),
    ...(operation.includes('翻译') ? [translationTexts] : []),
    familyTexts[family],
  ];
  const known = tables.flat().find(([codes]) => codes.includes(code));
  return known?.[1] ?? `${family === 'general' ? operation : familyNames[family]}失败，请稍后重试（${code}）`;
}

const familyTexts: Record<ChatErrorFamily, CodeTexts> = {
  general: [],
  message: messageTexts,
  friendship: friendshipTexts,
  group: groupTexts,
};

const familyNames = { message: '消息操作', friendship: '关系操作', group: '群操作' };
