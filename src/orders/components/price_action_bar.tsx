import type { Money } from '@/core/money';
import { FootBar } from '@/ui_kit/basics/foot_bar';
import { Tappable } from '@/ui_kit/basics/tappable';
import { ActionBarButton } from './action_buttons';
import { Price } from './price';

interface PriceActionBarProps {
  label: string;
  amount: Money | undefined;
  /** Shows yuan, for providers and staff. Buyers see beans. */
  inYuan?: boolean;
  actionLabel: string;
  /** A CSS colour. */
  accent: string;
  /** False while something is missing. Taps still work, so that the page can say what. */
  ready: boolean;
  busy: boolean;
  onAction: () => void;
  /** Shows a back button instead of the price, in later steps of a form. */
  onBack?: () => void;
  /** Whether another bar is below this one. */
  raised?: boolean;
}

/** The price and the main button at the bottom of a page. */
export const PriceActionBar = ({
  label,
  amount,
  inYuan,
  actionLabel,
  accent,
  ready,
  busy,
  onAction,
  onBack,
  raised,
}: PriceActionBarProps) => (
  <FootBar raised={raised} className="flex items-center gap-14">
    {onBack ? (
      <ActionBarButton label="上一步" kind="secondary" enabled={!busy} onTap={onBack} />
    ) : (
      <div className="flex min-w-min flex-1 flex-col">
        <span className="line-clamp-2 text-11 text-secondary">{label}</span>
        <span className="text-22 leading-[1.2] font-black tabular-nums" style={{ color: accent }}>
          {amount === undefined ? '—' : <Price amount={amount} inYuan={inYuan} iconSize={21} />}
        </span>
      </div>
    )}
    <Tappable
      disabled={busy}
      onTap={onAction}
      press="shrink"
      className={`min-h-46 rounded-14 ${onBack ? 'grow' : ''} px-22 text-14 font-extrabold text-white transition-[opacity,scale] duration-160 ${
        ready && !busy ? '' : 'opacity-50'
      }`}
      style={{
        backgroundImage: `linear-gradient(90deg, ${accent}, color-mix(in srgb, ${accent} 78%, #0000))`,
        boxShadow: `0 5px 14px color-mix(in srgb, ${accent} 28%, #0000)`,
      }}
    >
      {actionLabel}
    </Tappable>
  </FootBar>
);
