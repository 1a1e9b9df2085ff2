import { observer } from 'mobx-react-lite';
import type { CSSProperties } from 'react';
import { formatMoney } from '@/core/money';
import { serviceTypeShortLabel } from '@/games/service_types';
import { GameBadgeIcon } from '@/orders/components/game_badge_icon';
import { WishSection } from '@/orders/placing/wish_section';
import { Tappable } from '@/ui_kit/basics/tappable';
import ReceiptIcon from '~icons/ic/round-receipt-long';
import { buyerNameOf } from './buyer_step';
import type { EntryStepProps } from './manual_entry_view';

/** The last step: a summary, and the buyer's wishes. */
export const WishStep = observer(({ form, accent }: EntryStepProps) => (
  <>
    <EntrySummaryCard form={form} accent={accent} />
    <WishSection
      notes={form.draft.texts}
      onType={form.type}
      serviceType={form.serviceType}
      scheduleLength={80}
      readers="接单大神抢单前可见"
      noteHint="大神抢单前能看到，写清楚特殊要求"
    />
  </>
));

const EntrySummaryCard = observer(({ form, accent }: EntryStepProps) => {
  const { game, amount, title, zone, serviceType, buyer, draft } = form;
  if (!game || amount === undefined) return null;
  const scope = [game.name, zone?.name, serviceTypeShortLabel(serviceType, '练')].filter(Boolean).join(' · ');
  const order = [`订单号 ${form.externalOrderNo}`, ...(buyer ? [`买家：${buyerNameOf(buyer)}`] : [])].join(
    ' · ',
  );
  return (
    <section
      className="rounded-16 border border-(--tone)/35 bg-surface p-14"
      style={{ '--tone': accent } as CSSProperties}
    >
      <div className="flex items-center gap-12">
        <GameBadgeIcon gameId={game.id} gameName={game.name} serviceType={serviceType} size={46} />
        <div className="min-w-0 grow wrap-anywhere">
          <h2 className="text-15 font-extrabold">
            {title}
            {draft.isCustom && '（自定义）'}
          </h2>
          <p className="mt-2 text-12 text-secondary">{scope}</p>
        </div>
        <div className="flex shrink-0 flex-col items-end">
          <span className="text-16 font-black text-(--tone) tabular-nums">{formatMoney(amount)}</span>
          <ModifyLink label="修改服务" onTap={() => form.goToStep(0)} />
        </div>
      </div>
      <div className="mt-12 flex items-center gap-8 border-t pt-10 text-12 text-secondary">
        <ReceiptIcon className="size-16 shrink-0" />
        <span className="min-w-0 grow wrap-anywhere">{order}</span>
        <ModifyLink label="修改买家" onTap={() => form.goToStep(1)} />
      </div>
    </section>
  );
});

const ModifyLink = ({ label, onTap }: { label: string; onTap: () => void }) => (
  <Tappable label={label} onTap={onTap} className="tap shrink-0 px-2 py-4 text-12 font-extrabold text-tone">
    修改
  </Tappable>
);
