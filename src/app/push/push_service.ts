import { makeAutoObservable, reaction } from 'mobx';
import { currentConversation } from '@/chat_service/open_conversation/current_conversation';
import { notificationPreferences } from '@/chat_service/preferences/notification_preferences';
import { networkMonitor } from '@/core/network';
import { onSessionCleared } from '@/core/session/session_events';
import { textOf } from '@/core/values/readers';
import { platformName } from '@/platform/device';
import { askHost, onHostCall } from '@/platform/host_channels';
import { lifecycle } from '@/platform/lifecycle';
import { onPushTap } from '@/platform/push';
import { push, whenReady } from '@/ui_kit/navigation';
import { stack } from '@/ui_kit/navigation/stack';
import { pages } from '../navigation/pages';
import { pushRegistration } from './push_registration';
import { PLATFORM_NOTICES, readConversationId, readPushTarget } from './push_target';

/** Returns the chat that a tapped notification opens. */
type FindChat = (conversationId: string) => Promise<string | undefined>;

/** The push service and the chat may both report a tap within this time. */
const SAME_TAP_MS = 1500;

/** Opens the page of a tapped notification as soon as the app can show it. */
class PushService {
  /** Undefined until the main shell is open. */
  private findChat: FindChat | undefined;
  /** The newest target that has not been opened yet. */
  private pending: string | undefined;
  private last = { target: '', at: 0 };

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  /** Called once at start-up. */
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
    // The device may still be registered for another account.
    void this.syncPushRegistration();
  }

  /** True while a tapped notification waits for its page. */
  get hasTap(): boolean {
    return this.pending !== undefined;
  }

  /** Called when the main shell is open, so that other pages can open. */
  markPushUiReady(findChat: FindChat) {
    this.findChat = findChat;
    void this.openPending();
  }

  /** Called after the user was asked about notifications. */
  allowPushRegistration = () => pushRegistration.allow().catch(() => undefined);

  syncPushRegistration = () => pushRegistration.sync().catch(() => undefined);

  /** The chat also reports taps, with the conversation id. */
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
    const find = async () => (pending === PLATFORM_NOTICES ? pending : findChat(pending));
    await whenReady(find, (target) => {
      if (target === PLATFORM_NOTICES) openNotices();
      else if (target) void push(pages.chat, { conversationId: target });
    }).finally(() => this.forget(pending));
  }

  private forget(target: string) {
    if (this.pending === target) this.pending = undefined;
  }

  private signOut() {
    this.findChat = undefined;
    this.pending = undefined;
    pushRegistration.end();
  }
}

export const pushService = new PushService();

/** The page updates itself, so one that is open stays. */
function openNotices() {
  if (stack.top?.page !== pages.platformNotices) void push(pages.platformNotices);
}

function renewRegistration() {
  pushRegistration.renew().catch(() => undefined);
  return true;
}
