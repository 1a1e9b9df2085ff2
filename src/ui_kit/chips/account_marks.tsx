/*
 * Provides two inline marks for an account: an official badge, and a chip that turns a status text
 * into a look. The chip trims the text and then shows nothing, a grey circle, or a green pill
 * whose icon comes from the first matching pattern in a table. The text itself stays visible, so a
 * status with an unfamiliar device is still readable beside the general phone icon.
 */
import AndroidIcon from '~icons/ic/round-android';
import ComputerIcon from '~icons/ic/round-desktop-windows';
import IphoneIcon from '~icons/ic/round-phone-iphone';
import HarmonyIcon from '~icons/ic/round-radio-button-checked';
import PhoneIcon from '~icons/ic/round-smartphone';
import TabletIcon from '~icons/ic/round-tablet-mac';
import VerifiedIcon from '~icons/ic/round-verified';
import type { Icon } from '../theme/icon';

interface OfficialBadgeProps {
  /** Only the icon is shown if this is missing. */
  label?: string;
  iconSize: number;
  /**
   * Pixels at a root font size of 16, converted to rem so that the label follows the root size: 12
   * becomes 0.75rem. Pass it together with `label`, since the default of 0 gives the label no
   * height. The icon stays in pixels.
   */
  textSize?: number;
}

/** Marks the platform's official accounts. */
export const OfficialBadge = ({ label, iconSize, textSize = 0 }: OfficialBadgeProps) => (
  <span className="inline-flex shrink-0 items-center gap-2 text-[#2563eb] dark:text-[#60a5fa]">
    <VerifiedIcon
      width={iconSize}
      height={iconSize}
      {...(label ? { 'aria-hidden': true } : { role: 'img', 'aria-label': '官方账号' })}
    />
    {label && (
      <span className="leading-none font-bold whitespace-nowrap" style={{ fontSize: `${textSize / 16}rem` }}>
        {label}
      </span>
    )}
  </span>
);

/**
 * The first match wins, so the order matters: a text with both "ipad" and "ios" gets the tablet.
 * Patterns must be in lower case, because the label is lowered before the test.
 */
const deviceIcons: [RegExp, Icon][] = [
  [/ipad/, TabletIcon],
  [/iphone|ios/, IphoneIcon],
  [/安卓|android/, AndroidIcon],
  [/鸿蒙|harmony|ohos/, HarmonyIcon],
  [/pc/, ComputerIcon],
];

/**
 * "iPad在线" becomes "ipad在线" and finds the tablet. The patterns have no `g` flag, so `test` keeps
 * no position between calls and they can be reused.
 */
const deviceIconFor = (label: string) =>
  deviceIcons.find(([device]) => device.test(label.toLowerCase()))?.[1] ?? PhoneIcon;

/** The online status from the chat service: "iPad在线", "离线" or nothing. */
export function PresenceChip({ status }: { status: string }) {
  const label = status.trim();
  if (!label) return null;
  // The whole trimmed text must match. Any other text that is not blank gets the green pill.
  if (label === '离线') {
    return (
      <span className="inline-flex min-w-0 items-center gap-4 text-10 font-bold text-tertiary">
        <span className="size-6 shrink-0 rounded-full border-[1.2px] border-current" />
        <span className="truncate">{label}</span>
      </span>
    );
  }
  const DeviceIcon = deviceIconFor(label);
  return (
    <span className="inline-flex min-w-0 items-center gap-3 rounded-full bg-[#dcfce7] px-6 py-1 text-10 font-extrabold text-[#16a34a] dark:bg-[#064e3b]/55 dark:text-[#6ee7b7]">
      <DeviceIcon className="size-11 shrink-0" />
      <span className="truncate">{label}</span>
    </span>
  );
}
