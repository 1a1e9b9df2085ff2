/*
 * Presents payment methods as selectable cards, and offers their logo and slogan for use
 * elsewhere. A method's code looks up its colour, logo and slogan in one table, and each lookup
 * has its own fallback, so an unlisted code still gives a complete card. The card sets the colour
 * once as `--tone`, from which its background, ring, shadows and radio button take theirs.
 */
import type { CSSProperties } from 'react';
import CheckIcon from '~icons/ic/round-check';
import PaymentIcon from '~icons/ic/round-payment';
import { Tappable } from '../basics/tappable';
import type { Icon } from '../theme/icon';

/**
 * Codes must match exactly, including lower case. An unlisted code gives undefined although the
 * type does not say so, hence the `?.` and fallbacks where it is read. A new entry brings its
 * colour, logo and slogan, but the recommendation is decided in the card.
 */
const channels: Record<string, { color: string; logo: string; promise: string }> = {
  alipay: { color: '#1677ff', logo: '/assets/icons/pay_alipay.svg', promise: '推荐使用，安全快捷' },
  wechat: { color: '#07c160', logo: '/assets/icons/pay_wechat.svg', promise: '微信安全支付' },
};

/** The slogan of a payment method. */
export const paymentPromise = (code: string) => channels[code]?.promise ?? '安全支付';

interface PaymentMethodIconProps {
  code: string;
  /**
   * Width and height in pixels, the same for a logo and for the fallback icon.
   */
  size: number;
  /** For channels without a logo. It takes the text colour. */
  fallbackIcon?: Icon;
}

/**
 * The picture brings no name for screen readers, so the element around it has to give one, as the
 * card does with its label.
 */
export function PaymentMethodIcon({
  code,
  size,
  fallbackIcon: Fallback = PaymentIcon,
}: PaymentMethodIconProps) {
  const logo = channels[code]?.logo;
  if (logo) return <img src={logo} alt="" width={size} height={size} className="object-contain" />;
  return <Fallback width={size} height={size} />;
}

const RecommendBadge = () => (
  <span className="shrink-0 rounded-[8px_8px_8px_2px] bg-linear-to-r from-[#ff8a3d] to-[#ff4d4f] px-6 py-2 text-10 leading-[1.2] font-extrabold text-white">
    推荐
  </span>
);

/** The radio button of an option, in the colour `--tone` when selected. */
const SelectionRadio = ({ chosen }: { chosen: boolean }) => (
  <span
    className={`flex size-22 shrink-0 items-center justify-center rounded-full border-[1.6px] transition-colors ${
      chosen ? 'border-(--tone) bg-(--tone)' : ''
    }`}
  >
    <CheckIcon
      className={`size-15 text-white transition-opacity duration-140 ${chosen ? '' : 'opacity-0'}`}
    />
  </span>
);

interface PaymentMethodOptionProps {
  code: string;
  name: string;
  /**
   * The card keeps no state, so the caller must set this for one option at a time.
   */
  chosen: boolean;
  /**
   * Also called when the card is already chosen, just without vibration.
   */
  onTap: () => void;
}

/** A payment method as a card. */
export function PaymentMethodOption({ code, name, chosen, onTap }: PaymentMethodOptionProps) {
  const channel = channels[code];
  // Decided by the code, so a renamed method keeps its badge. The label has to repeat the
  // recommendation, because it replaces the card's content for screen readers.
  const isRecommended = code === 'alipay';
  // Both states draw their outline as an inset ring, which takes no space, so choosing a card does
  // not shift its content or its neighbours. Without a listed colour, `--tone` is the accent
  // colour. The slogan is coloured just when the recommended method is chosen.
  return (
    <Tappable
      aria-pressed={chosen}
      label={isRecommended ? `${name}，推荐` : name}
      onTap={onTap}
      quiet={chosen}
      style={{ '--tone': channel?.color ?? 'var(--color-accent)' } as CSSProperties}
      className={`mb-10 flex w-full items-center rounded-16 px-14 py-12 text-start transition ${
        chosen
          ? 'bg-[color-mix(in_srgb,var(--tone)_7%,var(--color-page-background))] shadow-[0_6px_16px_color-mix(in_srgb,var(--tone)_14%,transparent)] inset-ring-[1.4px] inset-ring-(--tone)'
          : 'bg-page-background inset-ring inset-ring-border'
      }`}
    >
      <span className="shrink-0 rounded-[9px] text-tertiary shadow-[0_3px_8px_color-mix(in_srgb,var(--tone)_22%,transparent)]">
        <PaymentMethodIcon code={code} size={36} />
      </span>
      <span className="ms-12 me-8 flex min-w-0 flex-1 flex-col gap-3">
        <span className="flex items-center gap-6">
          <span className="truncate text-15 font-extrabold">{name}</span>
          {isRecommended && <RecommendBadge />}
        </span>
        <span className={`truncate text-12 ${chosen && isRecommended ? 'text-tone' : 'text-tertiary'}`}>
          {paymentPromise(code)}
        </span>
      </span>
      <SelectionRadio chosen={chosen} />
    </Tappable>
  );
}
