import { InitialAvatar } from '@/ui_kit/media/initial_avatar';
import HallIcon from '~icons/ic/round-campaign';
import AcceptIcon from '~icons/ic/round-how-to-reg';
import PayIcon from '~icons/ic/round-payments';
import SendIcon from '~icons/ic/round-send';
import SafeIcon from '~icons/ic/round-verified-user';
import { StepStrip } from '../../components/steps';
import type { OfferParams } from './offer_screen';

/** The recipient of the offer, and what happens next. */
export const Recipient = ({ params: { buyer, seller } }: { params: OfferParams }) => (
  <>
    <div className="flex items-center gap-12 rounded-16 border bg-surface bg-linear-to-br from-accent/10 to-transparent p-14 dark:from-accent/22">
      <InitialAvatar id={buyer.imUserId} name={buyer.name} url={buyer.avatar ?? ''} size={44} />
      <div className="min-w-0 grow">
        <p className="text-11 text-secondary">发给</p>
        <p className="line-clamp-2 text-15 font-extrabold wrap-anywhere">{buyer.name || '对方'}</p>
      </div>
      <span className="flex shrink-0 items-center gap-4 rounded-full bg-accent-tint px-8 py-4 text-11 font-bold text-accent">
        <SafeIcon className="size-13" />
        平台担保
      </span>
    </div>
    <StepStrip
      accent="var(--color-accent)"
      steps={[
        { icon: SendIcon, label: '发出订单卡' },
        { icon: PayIcon, label: '对方付款' },
        seller.isStaff ? { icon: HallIcon, label: '进入接单大厅' } : { icon: AcceptIcon, label: '自动接单' },
      ]}
    />
  </>
);
