/** Placeholder text for an unsupported message. */
export const UNSUPPORTED = '[暂不支持的消息]';

export type ImMessageKind =
  'text' | 'image' | 'voice' | 'video' | 'file' | 'face' | 'merger' | 'custom' | 'system';

export type ImMessageSendState = 'sending' | 'sent' | 'failed' | 'revoked';

/**
 * A chat message. The record is immutable: changes create a new one with the same id. Own messages have their id
 * before they are sent.
 */
export interface ChatMessage {
  id: string;
  conversationId: string;
  senderId: string;
  /** The sender's name, or the user's remark for them. Never empty. */
  senderName: string;
  /** The name that everyone sees. Use this one in texts for others. */
  publicName: string;
  senderAvatar?: string;
  isSelf: boolean;
  kind: ImMessageKind;
  time: Date;
  status: ImMessageSendState;
  /** For own messages: whether the other person has read it. */
  isRead: boolean;
  /** The text, a summary for other kinds, or "" for media. */
  text: string;
  /** The path in the file store, if the file was sent from this device. */
  localPath?: string;
  /** For pictures the thumbnail. `fullImageUrl` returns the full one. */
  url?: string;
  /** The cover of a video, or the large version of a picture. */
  previewUrl?: string;
  width?: number;
  height?: number;
  /** The path of the thumbnail or video cover in the file store. */
  thumbnailPath?: string;
  fileName?: string;
  fileSize: number;
  /** In seconds. */
  duration: number;
  translatedText?: string;
  voiceText?: string;
  /** The quoted message. */
  replyMessageId?: string;
  replySenderName?: string;
  replyPreview?: string;
  /** The sequence number in the conversation. 0 before it is sent. */
  seq: number;
  random: number;
  /** The number of group members who have and have not read it. */
  readCount: number;
  unreadCount: number;
  atUserIds: readonly string[];
  /** Preview lines of a merged record. */
  mergedAbstracts: readonly string[];
  /** A stable cache key, because the address changes. */
  mediaKey?: string;
  /** Upload progress in percent. */
  progress: number;
  /** A signal that is neither shown nor used as a preview. */
  isHidden: boolean;
  /** The content of a custom message, otherwise {}. The readers are in `payloads/`. */
  payload: Readonly<Record<string, unknown>>;
  /** Sent by the platform. Only then can it be trusted about groups and orders. */
  isFromPlatform: boolean;
  /** Tells the user that their application to join the group was refused. */
  isRefusal?: boolean;
  /** The name of the user who recalled it, as shown in the notice. */
  revokedBy?: string;
}
