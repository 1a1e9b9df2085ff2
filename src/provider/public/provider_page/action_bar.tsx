/*
 * Draws the bar at the foot of a provider's page from the packages in the loaded detail. With
 * packages it shows the lowest price and an order button; without them it shows a notice and
 * leaves chatting as the one action. Taps go straight to the page's screen object, which also
 * tells whether a chat is being opened.
 */
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { FootBar } from '@/ui_kit/basics/foot_bar';
import { Tappable } from '@/ui_kit/basics/tappable';
import { GoldBeanAmount } from '@/ui_kit/money';
import { AnimatedOverlay } from '@/ui_kit/motion/lights';
import ChatIcon from '~icons/ic/outline-chat-bubble-outline';
import type { ProviderPageScreen } from './provider_page_screen';

/** The lowest price, with buttons to chat and to order. */
export const ProviderActionBar = observer(({ screen }: { screen: ProviderPageScreen }) => {
  // The detail must be loaded before this bar is rendered.
  const prices = screen.detail!.packages.map(({ price }) => price);
  // Also guards the minimum below, since Math.min without arguments gives Infinity. Prices of 30,
  // 20 and 50 show 20.
  const canOrder = prices.length > 0;
  return (
    <FootBar className="flex flex-wrap items-center gap-10">
      <div className="min-w-0 grow-99">
        {canOrder ? (
          <>
            <p className="text-10 text-secondary">起步价</p>
            <GoldBeanAmount
              amount={Math.min(...prices)}
              iconSize={21}
              className="text-[1.25rem] leading-[1.25] font-black"
            />
          </>
        ) : (
          <>
            <p className="text-13 font-bold">暂无可下单套餐</p>
            <p className="text-10 text-secondary">可先收藏，稍后再来</p>
          </>
        )}
      </div>
      {/* With large text the buttons wrap below the price. */}
      <div className="flex grow gap-10 *:grow">
        <BarButton
          testId="provider-detail-chat"
          fill="bg-linear-to-r from-[#0891b2] to-[#2563eb]"
          onTap={screen.openChat}
          disabled={screen.scope.isBusy('chat')}
        >
          <ChatIcon className="size-16" />
          聊一聊
        </BarButton>
        {canOrder && (
          <BarButton
            testId="provider-detail-order"
            fill="bg-linear-to-r from-[#7c3aed] via-[#6366f1] to-[#0891b2] dark:from-[#8b5cf6] dark:via-[#6d70f5] dark:to-[#06a5c4]"
            onTap={screen.startOrder}
          >
            立即下单
          </BarButton>
        )}
      </div>
    </FootBar>
  );
});

interface BarButtonProps {
  testId: string;
  /** The classes of its gradient. */
  fill: string;
  onTap: () => void;
  /**
   * Set for the chat button while the scope is busy with the chat task, which prevents a second
   * tap from starting it again. The order button leaves it out.
   */
  disabled?: boolean;
  children: ReactNode;
}

/**
 * The fill is passed as complete class names because Tailwind finds classes by scanning the source
 * text and would miss names put together at run time.
 */
const BarButton = ({ testId, fill, onTap, disabled, children }: BarButtonProps) => (
  <Tappable
    data-testid={testId}
    disabled={disabled}
    onTap={onTap}
    press="shrink"
    className={`relative flex min-h-46 items-center justify-center gap-6 rounded-14 px-20 text-14 font-black text-white disabled:opacity-60 ${fill}`}
  >
    <AnimatedOverlay />
    {children}
  </Tappable>
);
