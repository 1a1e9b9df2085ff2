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

/** Selects the text for codes with several meanings. */
export type ChatErrorFamily = 'general' | 'message' | 'friendship' | 'group';

/** The group no longer exists, or the user is no longer a member. */
export const GROUP_GONE_CODES: readonly number[] = [10007, 10010, 10015];

/** The user is a member already. */
export const ALREADY_MEMBER = 10013;

/** A refusal by the chat service, or by the app itself (code -1 and below). */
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

/** Returns the data of a successful call, and otherwise throws an error with a text for the user. */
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
