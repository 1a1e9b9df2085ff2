import { pages } from '@/app/navigation/pages';
import { singleFlight } from '@/core/values/tasks';
import { filterRealGames, gameCatalogue } from '@/games/game_catalogue';
import type { ServiceType } from '@/games/service_types';
import { openOrderEntry } from '@/orders/order_entry';
import { startConsultation } from '@/orders/quotes/consult/start_consultation';
import { Tappable } from '@/ui_kit/basics/tappable';
import { LottieAnimation } from '@/ui_kit/motion/lottie_animation';
import { push } from '@/ui_kit/navigation';
import { showErrorToast } from '@/ui_kit/overlays/toasts';
import type { Icon } from '@/ui_kit/theme/icon';
import ArrowIcon from '~icons/ic/round-arrow-forward';
import SparkleIcon from '~icons/ic/round-auto-awesome';
import ChevronIcon from '~icons/ic/round-chevron-right';
import GuaranteeIcon from '~icons/ic/round-gpp-good';
import AgentIcon from '~icons/ic/round-support-agent';
import TouchIcon from '~icons/ic/round-touch-app';

interface ServiceEntry {
  picture: string;
  title: string;
  subtitle: string;
  badge: { text: string; icon: Icon; color: string; tilt: number };
  serviceType: ServiceType;
}

const serviceEntries: readonly ServiceEntry[] = [
  {
    picture: '/assets/icons/service_companion.png',
    title: '陪玩开黑',
    subtitle: '技术猛男·甜妹御姐',
    badge: { text: '自助下单', icon: TouchIcon, color: '#be185d', tilt: -0.07 },
    serviceType: 'COMPANION',
  },
  {
    picture: '/assets/icons/service_coaching.png',
    title: '极速上号',
    subtitle: '平台赔付·安全效率',
    badge: { text: '平台担保', icon: GuaranteeIcon, color: '#c2410c', tilt: 0.07 },
    serviceType: 'COACHING',
  },
];

/** Sized in `em`, because the text shrinks if the title needs the space. */
const ServiceEntryBadge = ({ badge: { text, icon: Drawing, color, tilt } }: Pick<ServiceEntry, 'badge'>) => (
  <span
    className="relative flex shrink-0 items-center gap-[0.2em] rounded-[1em] rounded-bl-[0.33em] bg-white px-[0.75em] py-[0.2em] text-[min(0.5625rem,(100cqw-3.375rem-6px)/7)] leading-[1.2] font-extrabold tracking-[0.03em] @max-[6.25rem]:hidden"
    style={{ color, rotate: `${tilt}rad`, boxShadow: `0 2px 8px ${color}73` }}
  >
    <Drawing className="size-[1.1em]" />
    {text}
    <SparkleIcon className="absolute -top-[0.6em] -right-[0.7em] size-[1em] text-[#fff3b0]" />
  </span>
);

const ServiceEntryTile = ({ entry }: { entry: ServiceEntry }) => (
  <Tappable
    onTap={() => openOrderEntry(pages.selfServiceOrder, { serviceType: entry.serviceType })}
    className="flex min-h-0 flex-1 items-center ps-12 pe-8 text-start text-white"
  >
    <span className="size-30 shrink-0 rounded-[9px] bg-white/55 p-[1.5px]">
      <img src={entry.picture} alt="" className="size-full rounded-[7.5px] object-cover" />
    </span>
    <span className="@container ms-8 me-4 min-w-0 grow">
      <span className="flex items-center gap-6">
        <span className="shrink-0 text-[0.84375rem] leading-[1.3] font-bold">{entry.title}</span>
        <ServiceEntryBadge badge={entry.badge} />
      </span>
      <span className="mt-3 block truncate text-10 leading-[1.3] text-white/80">{entry.subtitle}</span>
    </span>
    <ChevronIcon className="size-14 shrink-0 text-white/80" />
  </Tappable>
);

const ServiceEntriesCard = () => (
  <div
    data-testid="home-service-card"
    className="flex min-w-0 flex-col divide-y divide-white/20 overflow-hidden rounded-14 bg-[radial-gradient(120%_120%_at_0_0,#ffffff40,#0000_60%),linear-gradient(120deg,var(--color-companion),#f05668_50%,var(--color-coaching))]"
  >
    {serviceEntries.map((entry) => (
      <ServiceEntryTile key={entry.serviceType} entry={entry} />
    ))}
  </div>
);

const ConsultEntryCard = () => (
  <Tappable
    data-testid="home-customer-service-card"
    onTap={startHomeConsultation}
    className="@container relative flex min-w-0 flex-col items-start overflow-hidden rounded-14 border border-accent/20 bg-surface bg-linear-to-br from-accent/16 to-surface p-12 text-start dark:from-accent/30"
  >
    <AgentIcon className="absolute -right-11 -bottom-13 size-66 text-accent/12" />
    <span className="flex max-w-full items-center gap-7">
      <span className="flex size-26 shrink-0 items-center justify-center rounded-[8px] bg-accent text-white">
        <AgentIcon className="size-15" />
      </span>
      <span className="truncate text-[min(0.84375rem,(100cqw-33px)/3.1)] font-extrabold">找客服</span>
    </span>
    <span className="mt-5 max-w-full truncate text-[0.65625rem] leading-[1.3] font-semibold text-secondary @min-[6.9rem]:text-[min(0.65625rem,100cqw/11.2)]">
      <span className="hidden @min-[6.9rem]:inline">定制需求 · </span>一对一报价
    </span>
    <span className="mt-auto flex items-center gap-2 rounded-full bg-accent/16 py-3 ps-8 pe-5 text-[min(0.625rem,(100cqw-28px)/4.1)] leading-[1.4] font-extrabold whitespace-nowrap text-accent">
      立即咨询
      <ArrowIcon className="size-13" />
    </span>
  </Tappable>
);

/** The entries for placing an order without choosing a provider first. Their height grows with the text size. */
export const HomeServiceEntries = () => (
  <div className="grid h-[calc(104px+clamp(0px,(1rem-16px)*2.5,40px))] grid-cols-[3fr_2fr] gap-10">
    <ServiceEntriesCard />
    <ConsultEntryCard />
  </div>
);

/** Opens a chat with customer service about services that no package covers. */
const startHomeConsultation = singleFlight(() =>
  startConsultation(async () => filterRealGames(await gameCatalogue.getCatalogueGames())).catch(
    showErrorToast,
  ),
);

/** Warns about payments outside the platform. A tap opens the report form. */
export const AntiFraudStrip = () => (
  <Tappable
    data-testid="home-report-strip"
    onTap={() => push(pages.reportForm, { scene: 'HOME' })}
    className="flex w-full items-center gap-8 rounded-14 border bg-accent-tint px-12 py-8 text-start"
  >
    <LottieAnimation src="/assets/lottie/warning_triangle.json" className="size-34 shrink-0" />
    <span className="min-w-0 grow">
      <span className="block text-11 font-medium">警惕脱离平台交易，私下交易无保障，如遇引导可举报</span>
      <span className="mt-4 block text-10 text-secondary">举报核实后，最高奖励 500 元</span>
    </span>
    <ChevronIcon className="size-16 shrink-0 text-tertiary" />
  </Tappable>
);
