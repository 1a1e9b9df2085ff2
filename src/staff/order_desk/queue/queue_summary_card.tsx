import type { StaffOrderSummary } from '../staff_order';
import { formatResponseDuration } from '../staff_order_texts';

/** How much there is to do, and how quickly it was done lately. */
export function QueueSummaryCard({ summary }: { summary: StaffOrderSummary }) {
  const { pendingDispatch, dispatchTimeouts, averageFirstHandling, sampleCount } = summary;
  const tiles = [
    ['大厅待抢', summary.hallOpen],
    ['服务中', summary.inProgress],
    ['待确认', summary.submitted],
    ['纠纷', summary.disputes],
  ] as const;
  return (
    <section className="rounded-20 bg-linear-135 from-[#735aff] to-[#ec4899] p-14 text-white">
      <div className="flex min-h-22 items-center justify-between text-12 font-bold text-white/90">
        待我处理
        {dispatchTimeouts > 0 && (
          <span className="rounded-full bg-white/22 px-8 py-2 text-11 font-extrabold tabular-nums">
            超时未处理 {dispatchTimeouts}
          </span>
        )}
      </div>
      <p className="text-[2rem] leading-[1.25] font-black tabular-nums">{pendingDispatch}</p>
      <dl className="mt-6 flex gap-8">
        {tiles.map(([label, count]) => (
          <div key={label} className="min-w-0 flex-1 rounded-14 bg-white/16 px-10 py-8">
            <dt className="truncate text-11 text-white/90">{label}</dt>
            <dd className="text-16 font-black tabular-nums">{count}</dd>
          </div>
        ))}
      </dl>
      <p className="mt-10 text-12 tabular-nums">
        平均响应 {formatResponseDuration(averageFirstHandling)}　·　近 30 天 {sampleCount} 单
      </p>
      <p className="mt-2 text-10 text-white/90">
        响应时长 = 被指派到发布到接单大厅；超时由系统代发布的不计入
      </p>
    </section>
  );
}
