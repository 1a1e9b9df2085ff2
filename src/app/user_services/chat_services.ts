import { reaction, when } from 'mobx';
import { InAppBanner } from '@/chat/page/quick_reply/in_app_banner';
import { openQuickReply } from '@/chat/page/quick_reply/open_quick_reply';
import { inAppNotifier } from '@/chat_service/alerts/in_app_notifier';
import { startChatSession } from '@/chat_service/chat_session';
import { conversationStore } from '@/chat_service/conversations/conversation_store';
import { chatLogin } from '@/chat_service/login/chat_login';
import { imConfig } from '@/chat_service/login/im_runtime_config';
import { platformNoticeService } from '@/chat_service/notice_service';
import { RewardEffectLayer } from '@/gifts/effects/reward_effect_overlay';
import { rewardEffects } from '@/gifts/effects/reward_effects';
import { startSocialSession } from '@/people/social_session';
import { fileStore } from '@/platform/file_store';
import { isOpenFor } from '@/ui_kit/navigation';
import { youthMode } from '@/youth_mode/youth_mode';
import { showAboveAll } from '../layers_above_all';
import { pushService } from '../push/push_service';
import { PLATFORM_NOTICES } from '../push/push_target';
import { forceRelogin } from '../start/force_relogin';

/** Started at the first login and then kept running. */
const SERVICES = [
  () => void fileStore.open().catch(() => undefined),
  startChatSession,
  startSocialSession,
  // A notice may mean that a guardian or a real-name check has enabled youth mode.
  () => void reaction(() => platformNoticeService.noticeRevision, youthMode.catchUp),
  () =>
    chatLogin.start((reason) =>
      forceRelogin(
        reason === 'kickedOffline'
          ? '你的账号已在其他设备登录，当前设备已下线'
          : '登录凭据已过期且无法刷新，请重新登录',
      ),
    ),
  () =>
    inAppNotifier.start({
      openChat: pushService.onConversationLink,
      openQuickReply,
      isInSight: isOpenFor,
    }),
  () => showAboveAll(InAppBanner),
  rewardEffects.start,
  () => showAboveAll(RewardEffectLayer),
];

let isStarted = false;

/** Connects the signed-in user to the chat. */
export function openChat(): Promise<void> {
  if (!isStarted) for (const start of SERVICES) start();
  isStarted = true;
  conversationStore.showKnown();
  return chatLogin.request();
}

/** Returns the target of a tapped message. Unknown chats can only be opened once the chat is online. */
export async function findTappedChat(id: string): Promise<string | undefined> {
  const isPlatform = () => id === `c2c_${imConfig.current?.businessNoticeSender}`;
  if (!isPlatform() && !conversationStore.conversationById(id)) {
    await when(() => chatLogin.state === 'online');
  }
  return isPlatform() ? PLATFORM_NOTICES : (await conversationStore.findConversation(id))?.id;
}
