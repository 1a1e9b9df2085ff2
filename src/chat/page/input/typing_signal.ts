import type { OpenConversationState } from '@/chat_service/open_conversation/open_conversation';
import type { ScreenScope } from '@/ui_kit/screen_model';

const AGAIN_AFTER = 3000;
const STOPS_AFTER = 5000;

/** Sends throttled typing signals to the other person. */
export class TypingSignal {
  private saidAt = Number.NEGATIVE_INFINITY;
  private cancelStop = () => {};

  constructor(
    private readonly scope: ScreenScope,
    private readonly chat: Pick<OpenConversationState, 'sayTyping'>,
  ) {}

  set(isTyping: boolean) {
    this.cancelStop();
    if (!isTyping) {
      this.saidAt = Number.NEGATIVE_INFINITY;
      return this.chat.sayTyping(false);
    }
    this.cancelStop = this.scope.timer(STOPS_AFTER, () => this.set(false));
    if (performance.now() - this.saidAt < AGAIN_AFTER) return;
    this.saidAt = performance.now();
    this.chat.sayTyping(true);
  }
}
