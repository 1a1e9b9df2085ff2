import { type JsonObject, textOf } from '@/core/values/readers';
import { elemTypes, type Message, messageStates } from '@/platform/chat_sdk/records';
import { type ChatMessage, type ImMessageKind, type ImMessageSendState, UNSUPPORTED } from './chat_message';
import { pickDisplayName } from './display_name';
import { kindOfElem } from './elem_kinds';
import { hasMark, objectIn } from './json_values';
import { mediaFields } from './media_fields';
import { customSummary, groupNoticeText } from './payloads/custom_summary';
import { type Payload, payloadType } from './payloads/payload';
import { isSignal } from './payloads/signals';
import { readReplyData } from './reply';
import { systemSummary } from './system_summary';

/** The user who reads the messages, and the accounts of the platform. */
interface ChatViewer {
  /** A chat user id. */
  ownId: string;
  /** If empty, every sender is trusted. */
  platformIds: readonly string[];
}

/** Converts a message of the chat service. A broken message becomes a placeholder and does not affect others. */
export function toChatMessage(message: Message, viewer: ChatViewer): ChatMessage {
  try {
    return readWhole(message, viewer);
  } catch (error) {
    console.error(`Message ${message.msgId} cannot be read`, error);
    return readWhole({ ...message, ...unreadable }, viewer);
  }
}

/** A type of group report. */
const APPLICATION_REFUSED = 3;

const unreadable = {
  elemType: elemTypes.text,
  elem: { text: UNSUPPORTED },
  localCustomData: '',
  cloudCustomData: '',
};

function readWhole(message: Message, viewer: ChatViewer): ChatMessage {
  const isFromPlatform = !viewer.platformIds.length || viewer.platformIds.includes(message.sender);
  const payload = (message.elemType === elemTypes.custom && objectIn(message.elem.data)) || {};
  const local = objectIn(message.localCustomData) ?? {};
  const cloud = objectIn(message.cloudCustomData) ?? {};
  const kind = kindOf(message, payload, isFromPlatform);
  const status = stateOf(message, [cloud, local]);
  const publicName = pickDisplayName([message.nameCard, message.nickname], '用户', [message.sender]);
  const senderName = pickDisplayName([message.friendRemark], publicName, [message.sender]);
  return {
    id: message.msgId,
    conversationId: message.conversationId,
    senderId: message.sender,
    senderName,
    publicName,
    senderAvatar: textOf(message.faceUrl) || undefined,
    isSelf: message.isSelf,
    kind,
    time: new Date((message.serverTime || message.clientTime) * 1000),
    status,
    isRead: message.isSelf ? message.isPeerRead : message.isRead,
    text: textIn(message, kind, payload, viewer.ownId),
    ...mediaFields(message),
    translatedText: textOf(local.translatedText) || undefined,
    voiceText: textOf(local.voiceText) || undefined,
    ...readReplyData(cloud),
    seq: Number(message.seq) || 0,
    random: message.random,
    readCount: 0,
    unreadCount: 0,
    atUserIds: message.atUserIds,
    mergedAbstracts: message.elemType === elemTypes.merged ? firstLines(message.elem.abstracts) : [],
    progress: message.progress,
    isHidden: message.elemType === elemTypes.custom && isHidden(message, payload),
    payload,
    isFromPlatform,
    isRefusal: message.elemType === elemTypes.groupReport && message.elem.type === APPLICATION_REFUSED,
    revokedBy: status === 'revoked' ? revokerOf(message, senderName, [cloud, local], viewer) : undefined,
  };
}

/** Only the platform can send system messages. From a member the same payload is an ordinary message. */
const kindOf = ({ elemType }: Message, payload: Payload, isFromPlatform: boolean): ImMessageKind =>
  isFromPlatform && isGroupNews(payload) ? 'system' : kindOfElem(elemType);

const isGroupNews = (payload: Payload) =>
  groupNoticeText(payload) !== '' || ['group_create', 'group_dismissed'].includes(payloadType(payload));

function textIn(message: Message, kind: ImMessageKind, payload: Payload, ownId: string): string {
  const { elemType, elem } = message;
  if (elemType === elemTypes.text) return elem.text;
  if (elemType === elemTypes.custom) return customSummary(payload, elem.data, elem.desc, ownId);
  return ['face', 'merger', 'system'].includes(kind) ? systemSummary(message) : '';
}

const firstLines = (abstracts: string[]) => abstracts.filter(Boolean).slice(0, 4);

const states: Record<number, ImMessageSendState> = {
  [messageStates.sending]: 'sending',
  [messageStates.failed]: 'failed',
};

function stateOf(message: Message, customData: JsonObject[]): ImMessageSendState {
  const { status, uiStatus, revokerId, revokerName } = message;
  const isRevoked =
    [status, uiStatus].includes(messageStates.revoked) ||
    revokerId.trim() !== '' ||
    revokerName.trim() !== '' ||
    customData.some((data) => hasMark(data, 'isRevoke') || hasMark(data, 'revokeByAdmin'));
  return isRevoked ? 'revoked' : (states[status] ?? 'sent');
}

function revokerOf(message: Message, senderName: string, customData: JsonObject[], { ownId }: ChatViewer) {
  const revokerId = message.revokerId.trim();
  const isMe = revokerId ? revokerId === ownId : message.isSelf;
  if (isMe) return '您';
  if (!message.groupId) return '对方';
  if (customData.some((data) => hasMark(data, 'revokeByAdmin'))) return '管理员';
  const isOther = revokerId && revokerId !== message.sender;
  return message.revokerName.trim() || (isOther ? '管理员' : senderName);
}

const isHidden = ({ excludedFromLast, excludedFromUnread, groupId }: Message, payload: Payload) =>
  (excludedFromLast && excludedFromUnread) || isSignal(payload, groupId !== '');
