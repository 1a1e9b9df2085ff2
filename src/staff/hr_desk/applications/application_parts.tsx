import { formatDateTime } from '@/core/values/times';
import { serviceTypeShortLabel } from '@/games/service_types';
import { GameIcon } from '@/ui_kit/media/game_icon';
import type { HrApplicationIntent, HrApplicationLog } from '../hr_records';
import { hrActionTypeLabel, hrApplicationStatusLabel, intentReviewStatusLabel } from '../hr_words';

const Chip = ({ label }: { label: string }) => (
  <span className="shrink-0 rounded-full bg-accent-tint px-8 py-4 text-10 leading-none font-bold text-accent">
    {label}
  </span>
);

export const HrStatusChip = ({ status }: { status: string }) => (
  <Chip label={hrApplicationStatusLabel(status)} />
);

interface IntentRowProps {
  intent: HrApplicationIntent;
  /** The application was cancelled, so the direction is not under review. */
  isCancelled: boolean;
}

/** A direction of an application. */
export function HrIntentRow({ intent, isCancelled }: IntentRowProps) {
  const { gameId, gameName, gameIconUrl, serviceType, zoneNames, reviewStatus, rejectReason } = intent;
  const game = { id: gameId, name: gameName, iconUrl: gameIconUrl, themeColor: 'var(--color-accent)' };
  const zones = zoneNames.length ? `区服：${zoneNames.join('、')}` : '';
  return (
    <li className="flex items-center gap-10 rounded-14 border bg-page-background p-10">
      <GameIcon game={game} size={38} radius={11} />
      <div className="min-w-0 grow">
        <p className="text-13 font-bold wrap-anywhere">{gameName || '未知游戏'}</p>
        <p className="mt-2 text-11 text-secondary wrap-anywhere">
          {[serviceTypeShortLabel(serviceType) || '全部服务', zones].filter(Boolean).join(' · ')}
        </p>
        {rejectReason && <p className="mt-3 text-10 text-danger wrap-anywhere">拒绝原因：{rejectReason}</p>}
      </div>
      {!isCancelled && <Chip label={intentReviewStatusLabel(reviewStatus)} />}
    </li>
  );
}

/** The comment on a step, or the change of status. */
export const logText = ({ content, fromStatus, toStatus }: HrApplicationLog): string =>
  content || [fromStatus, toStatus].filter(Boolean).map(hrApplicationStatusLabel).join(' → ');

export function HrLogRow({ log }: { log: HrApplicationLog }) {
  const text = logText(log);
  return (
    <li className="relative ps-18">
      <span className="absolute start-0 top-5 size-8 rounded-full bg-accent" />
      <p className="text-12 font-bold">{hrActionTypeLabel(log.actionType)}</p>
      {text && <p className="mt-2 text-11 text-secondary wrap-anywhere">{text}</p>}
      <p className="mt-2 text-10 text-secondary tabular-nums">{formatDateTime(log.createTime, '—')}</p>
    </li>
  );
}
