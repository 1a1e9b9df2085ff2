import type { ReactNode } from 'react';
import type { Icon } from '@/ui_kit/theme/icon';
import { brandColor } from '@/ui_kit/theme/palette';
import ClothesIcon from '~icons/ic/outline-checkroom';
import TodayIcon from '~icons/ic/outline-dashboard';
import SportIcon from '~icons/ic/outline-directions-run';
import TipIcon from '~icons/ic/outline-lightbulb';
import CarIcon from '~icons/ic/outline-local-car-wash';
import TravelIcon from '~icons/ic/outline-luggage';
import SunsetIcon from '~icons/ic/outline-nights-stay';
import PlaceIcon from '~icons/ic/outline-place';
import TrendIcon from '~icons/ic/outline-show-chart';
import ColdIcon from '~icons/ic/outline-sick';
import IndexIcon from '~icons/ic/outline-spa';
import TemperatureIcon from '~icons/ic/outline-thermostat';
import AlertIcon from '~icons/ic/outline-warning-amber';
import SunIcon from '~icons/ic/round-wb-sunny';
import SunriseIcon from '~icons/ic/round-wb-twilight';
import { WeatherConditionIcon } from './condition_icon';
import { TrendChart } from './trend_chart';
import type { WeatherDay, WeatherIndex, WeatherNow, WeatherSnapshot } from './weather_snapshot';
import { formatDayTemperature, formatHighLow, indexRating } from './weather_texts';

const MAX_DAYS = 7;

export const WeatherCards = ({ weather: { now, days, indices } }: { weather: WeatherSnapshot }) => (
  <div className="flex flex-col gap-12">
    <Overview now={now} />
    <Today now={now} />
    {indices.length > 0 && (
      <Card icon={IndexIcon} title="生活指数" badge="出行参考">
        <div className="grid grid-cols-2 gap-10">
          {indices.map((index) => (
            <IndexTile key={index.header} {...index} />
          ))}
        </div>
      </Card>
    )}
    {days.length > 0 && <Trend days={days.slice(0, MAX_DAYS)} />}
    {now.alerts.map(({ title, description, level }) => (
      <Card
        key={title + description}
        icon={AlertIcon}
        tint="#ff9a45"
        title={level ? `${level}预警` : '天气预警'}
      >
        <p className="text-14 font-extrabold">{title}</p>
        {description && <p className="mt-8 text-13 leading-normal text-secondary">{description}</p>}
      </Card>
    ))}
    {now.tip && (
      <Card icon={TipIcon} title="今日贴士">
        <p className="text-13 leading-normal text-secondary">{now.tip}</p>
      </Card>
    )}
  </div>
);

interface CardProps {
  icon: Icon;
  tint?: string;
  title: string;
  badge?: string;
  children: ReactNode;
}

const Card = ({ icon: Drawing, tint = 'var(--color-accent)', title, badge, children }: CardProps) => (
  <section className="rounded-[18px] border bg-surface p-16">
    <header className="mb-15 flex items-center gap-8">
      <Drawing className="size-18" style={{ color: tint }} />
      <h2 className="grow text-14 font-extrabold">{title}</h2>
      {badge && (
        <span className="rounded-full bg-accent-tint px-10 py-3 text-11 font-bold text-accent">{badge}</span>
      )}
    </header>
    {children}
  </section>
);

const Overview = ({ now }: { now: WeatherNow }) => (
  <section className="flex h-208 flex-col border-b pt-8">
    <p className="flex items-center gap-4 text-15 font-bold">
      <PlaceIcon className="size-18 shrink-0 text-accent" />
      <span className="truncate">{now.location}</span>
    </p>
    <p className="mt-3 text-11 text-tertiary">{now.updatedAt}</p>
    <div className="flex grow items-center justify-center gap-20">
      <WeatherConditionIcon code={now.conditionCode} text={now.conditionText} size={46} />
      <p className="flex text-[4.25rem] leading-none font-light tabular-nums">
        {now.temperature || '—'}
        <span className="mt-4 text-[1.75rem]">°</span>
      </p>
    </div>
    <p className="pb-16 text-center text-13 whitespace-pre text-secondary">
      {`${now.conditionText}  ·  ${formatHighLow(now.high, now.low)}`}
    </p>
  </section>
);

const Today = ({ now: { sunrise, sunset, high, low } }: { now: WeatherNow }) => {
  const cells: [Icon, string, string][] = [
    [SunriseIcon, '日出', sunrise],
    [SunsetIcon, '日落', sunset],
    [TemperatureIcon, '温度', formatHighLow(high, low)],
  ];
  return (
    <Card icon={TodayIcon} title="今日概览">
      <div className="grid grid-cols-3 *:not-first:border-s">
        {cells.map(([Drawing, label, value]) => (
          <div key={label} className="flex min-w-0 flex-col items-center px-4 text-center">
            <Drawing className="size-18 text-accent" />
            <p className="mt-5 max-w-full truncate text-13 font-bold">{value || '—'}</p>
            <p className="mt-2 text-11 text-secondary">{label}</p>
          </div>
        ))}
      </div>
    </Card>
  );
};

const INDEX_LOOKS: [word: string, icon: Icon, colour: string][] = [
  ['穿衣', ClothesIcon, '#4fa7ff'],
  ['洗车', CarIcon, '#26c0ce'],
  ['运动', SportIcon, '#f99b0c'],
  ['紫外线', SunIcon, '#e5a23a'],
  ['感冒', ColdIcon, '#ef5da8'],
  ['旅游', TravelIcon, '#52c79a'],
  ['', IndexIcon, brandColor],
];

const IndexTile = ({ header, text }: WeatherIndex) => {
  const [, Drawing, colour] = INDEX_LOOKS.find(([word]) => header.includes(word))!;
  const rating = indexRating(text);
  return (
    <div className="flex min-w-0 items-center gap-10 rounded-14 bg-page-background/70 p-10 dark:bg-page-background/50">
      <span
        className="flex size-32 shrink-0 items-center justify-center rounded-10 bg-current/16 dark:bg-current/22"
        style={{ color: colour }}
      >
        <Drawing className="size-18" />
      </span>
      <div className="min-w-0">
        <p className="text-11 text-secondary wrap-anywhere">{header}</p>
        <p className="truncate text-13 font-bold">{text}</p>
        <div className="mt-4 flex gap-3">
          {[1, 2, 3].map((step) => (
            <span
              key={step}
              className="h-3 w-14 rounded-full bg-border"
              style={{ backgroundColor: step <= rating ? colour : undefined }}
            />
          ))}
        </div>
      </div>
    </div>
  );
};

const Trend = ({ days }: { days: readonly WeatherDay[] }) => (
  <Card icon={TrendIcon} title="未来天气" badge={`${days.length} 日趋势`}>
    {/* On narrow screens or with large text, the days scroll together with the chart. */}
    <div className="no-scrollbar overflow-x-auto overscroll-x-contain">
      <div style={{ minWidth: `${days.length * 2.75}rem` }}>
        <div className="flex">
          {days.map((day, place) => (
            <div key={place} className="flex min-h-60 min-w-0 flex-1 flex-col items-center justify-between">
              <p className="max-w-full truncate text-11 text-secondary">{day.label}</p>
              <WeatherConditionIcon code={day.iconCode} text={day.label} size={22} />
              <p className="max-w-full truncate text-11 font-bold">{formatDayTemperature(day)}</p>
            </div>
          ))}
        </div>
        <TrendChart days={days} />
      </div>
    </div>
  </Card>
);
