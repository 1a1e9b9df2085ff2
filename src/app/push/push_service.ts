import { reaction } from 'mobx';
import { currentConversation } from '@/chat_service/open_conversation/current_conversation';
import { notificationPreferences } from '@/chat_service/preferences/notification_preferences';
import { networkMonitor } from '@/core/network';
import { onSessionCleared } from '@/core/session/session_events';
import { textOf } from '@/core/values/readers';
import { platformName } from '@/platform/device';
import { askHost, onHostCall } from '@/platform/host_channels';
import { lifecycle } from '@/platform/lifecycle';
import { onPushTap } from '@/platform/push';
import { push } from '@/ui_kit/navigation';
import { pages } from '../navigation/pages';
import { pushRegistration } from './push_registration';
import { PLATFORM_NOTICES, readConversationId, readPushTarget } from './push_target';

/** What a tapped notice opens: the chat with that id, the notices of the platform, or nothing. */
type FindChat = (conversationId: string) => Promise<string | undefined>;

/** One tap can be reported twice, by the push service and by the chat. */
const SAME_TAP_MS = 1500;

/** Leads from a tapped notice to its page, as soon as the app can show it. */
class PushService {
  /** There while pages can open for the signed-in user. */
  private findChat: FindChat | undefined;
  /** The newest tap that has not been followed yet. */
  private pending: string | undefined;
  private last = { target: '', at: 0 };

  /** Start-up calls this once. */
  async start() {
    onSessionCleared(() => this.signOut());
    reaction(
      () => lifecycle.state === 'resumed' && networkMonitor.availability === 'online',
      (isBack) => isBack && this.syncPushRegistration(),
    );
    reaction(
      () => [notificationPreferences.available, notificationPreferences.preferences],
      () => this.syncPushRegistration(),
    );
    onHostCall('kelvaro/push_device', 'onApnsTokenUpdated', renewRegistration);
    if (platformName() === 'ohos') await this.listenOnOhos();
    else onPushTap((tap) => this.follow(readPushTarget(tap)));
    // The phone may still be registered for somebody who has left.
    void this.syncPushRegistration();
  }

  /** A notice was tapped and waits for its page. */
  get hasTap(): boolean {
    return this.pending !== undefined;
  }

  /** The main shell stands, so pages can open over it. */
  markPushUiReady(findChat: FindChat) {
    this.findChat = findChat;
    void this.openPending();
  }

  /** The user has been asked about notices. */
  allowPushRegistration = () => pushRegistration.allow();

  syncPushRegistration = () => pushRegistration.sync().catch(() => undefined);

  /** The chat tells of taps too, by the conversation's id. */
  onConversationLink = (conversationId: string) => this.follow(readConversationId(conversationId));

  private async listenOnOhos() {
    const follow = (payload: unknown) =>
      this.follow(readPushTarget({ payload: textOf(payload), userId: '', groupId: '' }));
    onHostCall('kelvaro/im_push', 'onPushTokenUpdated', renewRegistration);
    onHostCall('kelvaro/im_push', 'onPushClicked', (payload) => {
      follow(payload);
      return true;
    });
    follow(await askHost('kelvaro/im_push', 'getInitialPushPayload'));
  }

  private follow(target: string | undefined) {
    const isRepeated = target === this.last.target && performance.now() - this.last.at < SAME_TAP_MS;
    if (!target || isRepeated || target === currentConversation.id) return;
    this.last = { target, at: performance.now() };
    this.pending = target;
    void this.openPending();
  }

  private async openPending() {
    const { pending, findChat } = this;
    if (!pending || !findChat) return;
    const target = pending === PLATFORM_NOTICES ? pending : await findChat(pending);
    // Meanwhile somebody may have tapped another one, or signed out.
    if (this.pending !== pending) return;
    this.pending = undefined;
    if (target === PLATFORM_NOTICES) void push(pages.platformNotices);
    else if (target) void push(pages.chat, { conversationId: target });
  }

  private signOut() {
    this.findChat = undefined;
    this.pending = undefined;
    pushRegistration.end();
  }
}

export const pushService = new PushService();

function renewRegistration() {
  pushRegistration.renew().catch(() => undefined);
  return true;
}
