import type { StaffOrderSummary } from '../staff_order';
import { formatResponseDuration } from '../staff_order_texts';

/** Four columns, or two if four characters do not fit. */
const columns = 'repeat(auto-fill, minmax(max(25% - 6px, min(50% - 4px, (2.5rem + 26px - 25%) * 999)), 1fr))';

/** The open tasks and the recent response times. It keeps its size while loading. */
export function QueueSummaryCard({ summary }: { summary: StaffOrderSummary | undefined }) {
  const {
    pendingDispatch = '—',
    dispatchTimeouts = 0,
    averageFirstHandling,
    sampleCount = '—',
  } = summary ?? {};
  const tiles = [
    ['大厅待抢', summary?.hallOpen],
    ['服务中', summary?.inProgress],
    ['待确认', summary?.submitted],
    ['纠纷', summary?.disputes],
  ] as const;
  return (
    <section className="rounded-20 bg-linear-135 from-brand to-brand-end p-14 text-white">
      <div className="flex min-h-22 items-center justify-between text-11 font-bold text-white/90">
        待我处理
        {dispatchTimeouts > 0 && (
          <span className="rounded-full bg-white/22 px-8 py-2 text-10 font-extrabold tabular-nums">
            超时未处理 {dispatchTimeouts}
          </span>
        )}
      </div>
      <p className="text-[2rem] leading-[1.25] font-black tabular-nums">{pendingDispatch}</p>
      <dl className="mt-6 grid gap-8" style={{ gridTemplateColumns: columns }}>
        {tiles.map(([label, count]) => (
          <div key={label} className="min-w-0 rounded-14 bg-white/16 px-10 py-8">
            <dt className="truncate text-10 text-white/90">{label}</dt>
            <dd className="text-16 font-black tabular-nums">{count ?? '—'}</dd>
          </div>
        ))}
      </dl>
      <p className="mt-10 text-11 tabular-nums">
        平均响应 {formatResponseDuration(averageFirstHandling)}　·　近 30 天 {sampleCount} 单
      </p>
      <p className="mt-2 text-10 text-white/90">
        响应时长 = 被指派到发布到接单大厅；超时由系统代发布的不计入
      </p>
    </section>
  );
}
