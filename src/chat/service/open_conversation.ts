import { makeAutoObservable } from 'mobx';
import type { ScreenScope } from '@/ui_kit/screen_model';
import type { ChatMessage, ConversationRef } from './messages/chat_message';

/**
 * The messages of the chat that one open page shows. It follows whatever happens to them until the page
 * closes; own messages appear here by themselves as soon as `chatService` has created them.
 */
export class OpenConversationState {
  /** The oldest first. */
  messages: readonly ChatMessage[] = [];
  /** Nothing older is left to load. */
  noMoreOlder = false;
  /** The other person is writing. */
  isPeerTyping = false;

  constructor(
    private readonly scope: ScreenScope,
    readonly conversation: ConversationRef,
  ) {
    makeAutoObservable<OpenConversationState, 'scope'>(
      this,
      { scope: false, conversation: false },
      { autoBind: true, deep: false },
    );
  }

  get isLoading() {
    return this.scope.isBusy('newest');
  }

  get isLoadingOlder() {
    return this.scope.isBusy('older');
  }

  /** How the first load failed, when there is nothing to show. */
  get failure() {
    return this.messages.length ? undefined : this.scope.failure('newest');
  }

  get olderFailure() {
    return this.scope.failure('older');
  }
}
