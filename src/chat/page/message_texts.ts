import type { ChatConversation } from '@/chat_service/conversations/conversation';
import type { ChatMessage } from '@/chat_service/messages/chat_message';
import { revokeText } from '@/chat_service/messages/summaries';
import { formatClockTime, formatMonthDay, nearDay } from '@/core/values/times';

/** The label above the first message of a day. */
export function formatDayLabel(time: Date): string {
  const near = nearDay(time);
  if (near) return near;
  const day = formatMonthDay(time);
  return time.getFullYear() === new Date().getFullYear() ? day : `${time.getFullYear()}年${day}`;
}

/** The time of a search hit, as short as possible. */
export function searchResultTime(time: Date): string {
  if (nearDay(time) === '今天') return formatClockTime(time);
  const day = `${time.getMonth() + 1}/${time.getDate()}`;
  return time.getFullYear() === new Date().getFullYear() ? day : `${time.getFullYear()}/${day}`;
}

/** A search hit as plain text, with one placeholder for all emoji. */
export const searchExcerpt = (text: string) =>
  text.replace(/\[e:([^\]]*)\]/g, (_, code) => (/^[0-9A-Za-z]+$/.test(code) ? '🙂' : '')).trim();

const SUMMARY_LABELS = new Set(
  '图片 视频 语音 文件 表情 聊天记录 合并消息 位置 名片 小程序 红包 转账 自定义消息 群提示 系统消息'.split(
    ' ',
  ),
);

/** "[图片] 看这个" becomes "看这个". A label alone loses its brackets. */
export function stripSummaryPrefix(summary: string): string {
  const text = summary.trim();
  const [, label = '', rest = ''] = /^\[([^\]]{1,10})\]\s*(.*)$/s.exec(text) ?? [];
  if (!SUMMARY_LABELS.has(label)) return text;
  return rest || (label === '表情' ? '[表情]' : label);
}

/** The text of a quote. `summary` was sent with the reply. */
export function quoteSummaryText(summary: string, quoted?: ChatMessage): string {
  if (!quoted) return stripSummaryPrefix(summary);
  if (quoted.status === 'revoked') return revokeText(quoted);
  const text = quoted.text.trim();
  switch (quoted.kind) {
    case 'text':
      return text || stripSummaryPrefix(summary);
    case 'face':
      return text || '[表情]';
    case 'voice':
      return quoted.duration < 1 ? '语音' : `语音 ${quoted.duration}″`;
    case 'file':
      return quoted.fileName?.trim() || '文件';
    case 'merger':
      return text || '聊天记录';
    case 'image':
      return '图片';
    case 'video':
      return '视频';
    case 'custom':
      return text || '[自定义消息]';
    default:
      return text;
  }
}

/** The label for unread mentions. Mentions of the user take precedence over those of all members. */
export function mentionPillText(mentions: ChatConversation['mentions']): string {
  if (!mentions.length) return '';
  const ofMe = mentions.filter(({ type }) => type !== 2).length;
  if (!ofMe) return '@所有人';
  return ofMe === 1 ? '有人@我' : `有${ofMe}条@我消息`;
}
