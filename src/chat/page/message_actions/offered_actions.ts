import type { ChatMessage } from '@/chat_service/messages/chat_message';
import { readSticker } from '@/chat_service/messages/payloads/gifts_and_stickers';
import { chatPreferences } from '@/chat_service/preferences/chat_preferences';
import type { MenuItem } from '@/ui_kit/overlays/floating_menu';
import StickerIcon from '~icons/ic/round-add-reaction';
import CopyIcon from '~icons/ic/round-content-copy';
import DeleteIcon from '~icons/ic/round-delete-outline';
import FavouriteIcon from '~icons/ic/round-favorite-border';
import ReplyIcon from '~icons/ic/round-format-quote';
import VoiceTextIcon from '~icons/ic/round-notes';
import RetryIcon from '~icons/ic/round-refresh';
import ForwardIcon from '~icons/ic/round-shortcut';
import TranslateIcon from '~icons/ic/round-translate';
import RevokeIcon from '~icons/ic/round-undo';
import { canReply, canRevoke } from '../message_rules';

/** In the order of the menu. */
const looks = {
  copy: { label: '复制', icon: CopyIcon },
  forward: { label: '转发', icon: ForwardIcon },
  reply: { label: '引用', icon: ReplyIcon },
  favorite: { label: '收藏', icon: FavouriteIcon },
  addEmoji: { label: '添加表情', icon: StickerIcon },
  translate: { label: '翻译', icon: TranslateIcon },
  voiceToText: { label: '转文字', icon: VoiceTextIcon },
  retry: { label: '重试', icon: RetryIcon },
  revoke: { label: '撤回', icon: RevokeIcon },
  delete: { label: '删除', icon: DeleteIcon, destructive: true },
};

export type MessageActionKey = keyof typeof looks;

/** The actions available for a message, at most seven. */
export function offeredActions(message: ChatMessage): (MenuItem & { id: MessageActionKey })[] {
  const { kind, status } = message;
  const isSent = status === 'sent';
  const isOffered: Record<MessageActionKey, boolean> = {
    copy: kind === 'text',
    forward: isSent && kind !== 'system',
    reply: canReply(message),
    favorite: isSent && ['text', 'image', 'video', 'file'].includes(kind),
    addEmoji: isSent && Number(readSticker(message.payload)?.assetId) > 0,
    translate: kind === 'text' && chatPreferences.translationEnabled,
    voiceToText: kind === 'voice' && chatPreferences.voiceToTextEnabled,
    retry: status === 'failed',
    revoke: canRevoke(message),
    delete: true,
  };
  const keys = Object.keys(looks) as MessageActionKey[];
  return keys.filter((id) => isOffered[id]).map((id) => ({ id, ...looks[id] }));
}
