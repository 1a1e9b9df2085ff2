import { useState } from 'react';
import type { Icon } from '@/ui_kit/theme/icon';
import SnowIcon from '~icons/ic/round-ac-unit';
import WindIcon from '~icons/ic/round-air';
import CloudIcon from '~icons/ic/round-cloud';
import RainIcon from '~icons/ic/round-umbrella';
import SunIcon from '~icons/ic/round-wb-sunny';
import { conditionPictureUrl } from './weather_service';

/** The weather service's condition codes, grouped by icon. */
const KINDS: [last: number, icon: Icon][] = [
  [3, SunIcon],
  [9, CloudIcon],
  [18, RainIcon],
  [25, SnowIcon],
  [31, WindIcon],
];

function ownIconFor(code: string, text: string): Icon {
  const number = /^-?\d+$/.test(code) ? Number(code) : Number.POSITIVE_INFINITY;
  const known = KINDS.find(([last]) => number <= last);
  if (known) return known[1];
  if (text.includes('雨')) return RainIcon;
  if (text.includes('雪')) return SnowIcon;
  return text.includes('晴') ? SunIcon : CloudIcon;
}

interface ConditionIconProps {
  code: string;
  /** The name of the weather, to choose an icon for unknown codes. */
  text: string;
  size: number;
}

/** The weather service's icon, with one of the app's as fallback. */
export const WeatherConditionIcon = ({ code, text, size }: ConditionIconProps) => {
  /** The last code whose icon failed to load. */
  const [failedCode, setFailedCode] = useState('');
  const OwnIcon = ownIconFor(code, text);
  return (
    <span className="block shrink-0 text-tertiary" style={{ width: size, height: size }}>
      {code !== failedCode ? (
        <img
          src={conditionPictureUrl(code)}
          alt={text}
          className="size-full object-contain"
          onError={() => setFailedCode(code)}
        />
      ) : (
        <OwnIcon className="size-full" />
      )}
    </span>
  );
};
