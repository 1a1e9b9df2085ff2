import { observer } from 'mobx-react-lite';
import { useRef } from 'react';
import { inAppNotifier, type MessageBanner } from '@/chat_service/alerts/in_app_notifier';
import { Tappable } from '@/ui_kit/basics/tappable';
import { slide, useGesture } from '@/ui_kit/gestures';
import { buildEmojiSpans } from '@/ui_kit/inputs/emoji_text';
import { InitialAvatar } from '@/ui_kit/media/initial_avatar';
import CloseIcon from '~icons/ic/round-close';
import NoticeIcon from '~icons/ic/round-notifications';
import { ConversationPicture } from '../../conversations/conversation_avatar';

/** The banner for a new message. It leaves the Back button and the toasts uncovered. */
export const InAppBanner = observer(() => {
  const { banner } = inAppNotifier;
  return banner && <BannerCard key={banner.conversationId} banner={banner} />;
});

const PULLED_AWAY = 24;

const BannerCard = ({ banner }: { banner: MessageBanner }) => {
  const { conversationId, title, sender, summary, avatar, isNotice, others } = banner;
  const card = useRef<HTMLDivElement>(null);
  const pull = useGesture<HTMLDivElement>(
    {
      take: () => true,
      move: ({ dy }) => slide(card.current, `translateY(${Math.min(0, dy)}px)`, 0),
      end({ dy }, isInterrupted) {
        if (!isInterrupted && dy < -PULLED_AWAY) inAppNotifier.dismiss();
        else slide(card.current, '');
      },
    },
    card,
  );
  return (
    <div
      ref={pull}
      role="alert"
      data-testid="im-banner"
      className="absolute inset-x-12 top-[calc(env(safe-area-inset-top,0px)+60px)] mx-auto flex max-w-480 touch-none items-start rounded-20 border bg-surface shadow-float *:animate-untouchable transition-[translate,opacity] starting:-translate-y-[35%] starting:opacity-0"
    >
      <Tappable
        press="none"
        className="flex min-w-0 grow gap-12 py-12 ps-14 text-start"
        onTap={inAppNotifier.tap}
      >
        {isNotice ? (
          <InitialAvatar id={conversationId} name={title} url={avatar} icon={NoticeIcon} size={40} />
        ) : (
          <ConversationPicture conversation={{ id: conversationId, name: title, avatar }} size={40} />
        )}
        <span className="min-w-0 grow">
          <span className="line-clamp-2 text-14 font-extrabold wrap-anywhere">{title}</span>
          {sender && <span className="line-clamp-2 text-12 wrap-anywhere text-secondary">{sender}</span>}
          <span className="mt-2 line-clamp-4 text-13 wrap-anywhere text-secondary">
            {buildEmojiSpans(summary, 16)}
          </span>
          {others > 0 && (
            <span className="mt-4 block text-11 font-bold text-accent">另有 {others} 个会话有新消息</span>
          )}
        </span>
      </Tappable>
      <Tappable
        label="关闭"
        className="flex size-44 shrink-0 items-center justify-center text-secondary"
        onTap={inAppNotifier.dismiss}
      >
        <CloseIcon className="size-16" />
      </Tappable>
    </div>
  );
};
