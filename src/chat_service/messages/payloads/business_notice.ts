import { FormatError } from '@/core/values/errors';
import { type JsonObject, textOf, textsIn } from '@/core/values/readers';
import type { ChatMessage } from '../chat_message';
import { objectIn } from '../json_values';
import type { Payload } from './payload';

/** A notice about an order, a report or an application, with its target page. */
export interface BusinessNotice {
  noticeId: string;
  bizType: string;
  receiverRole: string;
  content: string;
  targetType: string;
  targetId: string;
  targetExtra: JsonObject;
}

export const hasNoticeSchema = (payload: Payload) => payload.schema === 'orvendi.biz.notice.v1';

/** Only valid from the platform in a one-to-one chat, because any user can send such a payload. */
export const isBusinessNotice = ({ kind, payload, isFromPlatform, conversationId }: ChatMessage) =>
  kind === 'custom' && isFromPlatform && conversationId.startsWith('c2c_') && hasNoticeSchema(payload);

export function readBusinessNotice(message: ChatMessage): BusinessNotice {
  if (!isBusinessNotice(message)) throw new FormatError('不是平台业务通知');
  const { payload } = message;
  return {
    ...textsIn(payload, 'noticeId', 'bizType', 'receiverRole', 'content', 'targetId'),
    targetType: textOf(payload.targetType).toUpperCase(),
    targetExtra: objectIn(payload.targetExtra) ?? {},
  };
}
