import { useState } from 'react';
import type { Icon } from '@/ui_kit/theme/icon';
import SnowIcon from '~icons/ic/round-ac-unit';
import WindIcon from '~icons/ic/round-air';
import CloudIcon from '~icons/ic/round-cloud';
import RainIcon from '~icons/ic/round-umbrella';
import SunIcon from '~icons/ic/round-wb-sunny';
import { conditionPictureUrl } from './weather_service';

/** The service counts its kinds of weather from clear to strange. */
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
  /** What the weather is called, for codes that nobody knows. */
  text: string;
  size: number;
}

/** The weather service's own drawing, or a plain one when that cannot be had. */
export const WeatherConditionIcon = ({ code, text, size }: ConditionIconProps) => {
  /** Of this code there is no drawing, as there is none of no code. */
  const [missingCode, setMissingCode] = useState('');
  const OwnIcon = ownIconFor(code, text);
  return (
    <span className="block shrink-0 text-tertiary" style={{ width: size, height: size }}>
      {code !== missingCode ? (
        <img
          src={conditionPictureUrl(code)}
          alt={text}
          className="size-full object-contain"
          onError={() => setMissingCode(code)}
        />
      ) : (
        <OwnIcon className="size-full" />
      )}
    </span>
  );
};
