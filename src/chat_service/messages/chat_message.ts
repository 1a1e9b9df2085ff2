/** Stands for a message that cannot be shown. */
export const UNSUPPORTED = '[暂不支持的消息]';

export type ImMessageKind =
  'text' | 'image' | 'voice' | 'video' | 'file' | 'face' | 'merger' | 'custom' | 'system';

export type ImMessageSendState = 'sending' | 'sent' | 'failed' | 'revoked';

/**
 * The app's own record of one chat message. It never changes: whatever happens to a message gives a new
 * record with the same id. An own message has its id from the start, before it is sent.
 */
export interface ChatMessage {
  id: string;
  conversationId: string;
  senderId: string;
  /** What the user himself calls the sender. Never empty. */
  senderName: string;
  /** What everybody calls him. Only this may stand in what others read. */
  publicName: string;
  senderAvatar?: string;
  isSelf: boolean;
  kind: ImMessageKind;
  time: Date;
  status: ImMessageSendState;
  /** Of an own message: whether the other person has read it. */
  isRead: boolean;
  /** What a text message says; of the other kinds a summary, "" for media. */
  text: string;
  /** Where the file lies in the file store; there once it was downloaded, or from the start for who sent it. */
  localPath?: string;
  /** Of a picture this is the thumbnail: `fullImageUrl` has the whole one. */
  url?: string;
  /** The cover of a video or the large version of a picture. */
  previewUrl?: string;
  width?: number;
  height?: number;
  /** The thumbnail or the video cover in the file store. */
  thumbnailPath?: string;
  fileName?: string;
  fileSize: number;
  /** In seconds. */
  duration: number;
  translatedText?: string;
  voiceText?: string;
  /** The message that this one answers. */
  replyMessageId?: string;
  replySenderName?: string;
  replyPreview?: string;
  /** Its place in the conversation; 0 before it is sent. */
  seq: number;
  random: number;
  /** How many members of a group have read it, and how many have not. */
  readCount: number;
  unreadCount: number;
  atUserIds: readonly string[];
  /** The first lines of a merged record. */
  mergedAbstracts: readonly string[];
  /** Names the file where its address changes. */
  mediaKey?: string;
  /** Of the upload, in percent. */
  progress: number;
  /** A signal that is neither shown nor used as a preview. */
  isHidden: boolean;
  /** What a custom message carries, {} for the others. The readers in `payloads/` know its forms. */
  payload: Readonly<Record<string, unknown>>;
  /** The platform itself said it. Only then it can tell what became of a group or an order. */
  isFromPlatform: boolean;
  /** Who took it back, as the notice names him. */
  revokedBy?: string;
}
