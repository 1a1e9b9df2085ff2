import { GIFT_RETURNED } from '@/chat_service/chat_error_texts';
import { ChatOperationError } from '@/chat_service/chat_errors';
import type { ConversationTarget } from '@/chat_service/conversations/conversation';
import { deleteMessages } from '@/chat_service/message_operations';
import type { ChatMessage } from '@/chat_service/messages/chat_message';
import {
  createChatMessage,
  type MessageContent,
  sendChatMessage,
} from '@/chat_service/sending/message_sending';
import { unsentMessages } from '@/chat_service/sending/unsent_messages';
import { isSessionChange, SessionScope } from '@/core/session/session_scope';
import { showErrorToast } from '@/ui_kit/overlays/toasts';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { isPicked, type PickedMedia, prepareMedia } from './prepare_media';

/**
 * - `sent`: it has arrived.
 * - `waiting`: the chat cannot be reached. It stands in the chat and goes out by itself later.
 * - `refused`: it will not go out unless the user does something.
 * - `returned`: it was a gift, which is given back instead.
 */
type SendOutcome = 'sent' | 'waiting' | 'refused' | 'returned';

/** Picked files are checked and made ready on their way; gifts, stickers and cards come as their payload. */
export type Outgoing = Exclude<MessageContent, { kind: PickedMedia['kind'] }> | PickedMedia;

/** What was begun for one user is not sent by the next. */
const session = new SessionScope(() => {});

/**
 * All that a user sends into one chat goes through here. A message is on the screen at once, and goes on its
 * way also when the page closes. Failures are shown, so callers only look at the outcome.
 */
export class MessageSender {
  constructor(
    private readonly scope: ScreenScope,
    readonly target: ConversationTarget,
    /** Hears why a message was not sent, while the page is open. */
    private readonly onFailure: (error: unknown) => void = showErrorToast,
  ) {}

  async sendMessage(content: Outgoing, quoted?: ChatMessage): Promise<SendOutcome> {
    const message = await this.create(content, quoted);
    if (!message) return 'refused';
    await dropRefused(message);
    return this.deliver(message);
  }

  /** The same message once more. It arrives once at most. */
  async resendMessage(message: ChatMessage): Promise<SendOutcome> {
    return message.status === 'failed' ? this.deliver(message) : 'sent';
  }

  /** Files that were picked together show up together and arrive in their order. */
  async sendTogether(files: readonly PickedMedia[]): Promise<void> {
    const deliveries: Promise<SendOutcome>[] = [];
    for (const picked of files) {
      const message = await this.create(picked);
      if (message) deliveries.push(this.deliver(message));
    }
    await Promise.all(deliveries);
  }

  private async create(content: Outgoing, quoted?: ChatMessage) {
    try {
      const ready = isPicked(content) ? await session.within(prepareMedia(content)) : content;
      return await createChatMessage(this.target, ready, quoted);
    } catch (error) {
      this.fail(error);
      return undefined;
    }
  }

  private async deliver(message: ChatMessage): Promise<SendOutcome> {
    try {
      await sendChatMessage(message);
      return 'sent';
    } catch (error) {
      this.fail(error);
      if (error instanceof ChatOperationError && error.code === GIFT_RETURNED) {
        await deleteMessages([message]);
        return 'returned';
      }
      return unsentMessages.isStranded(message) ? 'waiting' : 'refused';
    }
  }

  private fail(error: unknown) {
    if (this.scope.isShown && !isSessionChange(error)) this.onFailure(error);
  }
}

/** A refused text comes back into the input. When it goes out from there, it must not stand in the chat twice. */
function dropRefused({ id, conversationId, kind, text }: ChatMessage): Promise<void> {
  const isSame = (other: ChatMessage) => other.id !== id && other.kind === kind && other.text === text;
  const isRefused = (other: ChatMessage) => other.status === 'failed' && !unsentMessages.isStranded(other);
  const before = kind === 'text' ? unsentMessages.in(conversationId) : [];
  return deleteMessages(before.filter((other) => isSame(other) && isRefused(other)));
}
