import { readInt, textOf } from '@/core/values/readers';
import { isPlainlyTrue, objectIn } from '../json_values';
import type { Payload } from './payload';

/** Another user began or stopped typing. */
export interface TypingSignal {
  isTyping: boolean;
  /** In milliseconds. 0 if the signal has no time. */
  sentAt: number;
}

const TYPING = 'user_typing_status';
const isTypingType = (payload: Payload) =>
  [TYPING, 'typing'].includes(textOf(payload.type ?? payload.businessID).toLowerCase());

export const typingPayload = ({ isTyping, sentAt }: TypingSignal): Payload => ({
  type: TYPING,
  businessID: TYPING,
  typing: isTyping,
  typingStatus: isTyping ? 1 : 0,
  userAction: 14,
  actionParam: isTyping ? 'EIMAMSG_InputStatus_Ing' : 'EIMAMSG_InputStatus_End',
  sentAtMs: sentAt,
});

export function readTypingSignal(payload: Payload): TypingSignal | undefined {
  if (!isTypingType(payload)) return undefined;
  const { typing, typingStatus, actionParam, sentAtMs } = payload;
  return {
    isTyping: typing === true || typingStatus === 1 || actionParam === 'EIMAMSG_InputStatus_Ing',
    sentAt: readInt(sentAtMs, 0),
  };
}

/** Updates the list of the order hall. */
export const isHallSignal = (payload: Payload) => payload.schema === 'orvendi.hall.signal.v1';

/** Whether the message is a signal, which chats do not show. */
export const isSignal = (payload: Payload, isGroup: boolean): boolean =>
  isTypingType(payload) ||
  isHallSignal(payload) ||
  ['excludeFromHistory', 'exclude_from_history', 'onlineOnly'].some((key) => isPlainlyTrue(payload[key])) ||
  isCallSignal(payload, isGroup);

/** One-to-one chats show how a call ended, and groups only that it began. Hides all other signals. */
function isCallSignal(payload: Payload, isGroup: boolean): boolean {
  const call = typeof payload.data === 'string' ? objectIn(payload.data) : undefined;
  if (!call || !['av_call', 'rtc_call'].includes(textOf(call.businessID).toLowerCase())) return false;
  const action = readInt(payload.actionType, 0);
  const isHangUp = textOf(objectIn(call.data)?.cmd) === 'hangup';
  const hasEnd = 'call_end' in call;
  if (action === 3) return true;
  if (action === 1 && hasEnd && readInt(call.call_end, 0) < 1 && !isHangUp) return true;
  return isGroup && (action !== 1 || isHangUp || hasEnd);
}
