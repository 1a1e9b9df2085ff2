import type { Icon } from '@/ui_kit/theme/icon';
import DoneIcon from '~icons/ic/round-check-circle';
import OpenIcon from '~icons/ic/round-radio-button-unchecked';
import ShieldIcon from '~icons/ic/round-security';

export interface SecurityItem {
  /** What to do about it, such as "绑定手机号". */
  task: string;
  label: string;
  done: boolean;
}

/** Shows how well an account is protected, and what is missing. */
function securityLevelOf(items: SecurityItem[]) {
  const missing = items.filter((item) => !item.done);
  if (!missing.length) {
    return { level: '高', color: '#22c55e', advice: '安全项已全部完成，账号与资金受到完整保护' };
  }
  const advice = `建议${missing.map((item) => item.task).join('、')}`;
  const isMostlyOpen = missing.length * 2 > items.length;
  return isMostlyOpen ? { level: '低', color: '#f43f5e', advice } : { level: '中', color: '#f59e0b', advice };
}

export function SecurityLevelCard({ items }: { items: SecurityItem[] }) {
  const { level, color, advice } = securityLevelOf(items);
  return (
    <section className="rounded-16 bg-linear-135 from-brand to-[color-mix(in_srgb,var(--color-brand),#3b2683_55%)] p-14 text-white">
      <div className="flex items-center gap-12">
        <span className="flex size-44 shrink-0 items-center justify-center rounded-full bg-white/16">
          <ShieldIcon className="size-22" />
        </span>
        <div className="min-w-0">
          <h2 className="flex items-center gap-8 text-15 font-extrabold">
            安全等级
            <span className="rounded-full bg-white px-8 text-12" style={{ color }}>
              {level}
            </span>
          </h2>
          <p className="mt-2 text-12">{advice}</p>
        </div>
      </div>
      {items.length > 0 && (
        <ul className="mt-14 flex flex-wrap gap-8">
          {items.map(({ label, done }) => (
            <SecurityChip key={label} icon={done ? DoneIcon : OpenIcon} label={label} done={done} />
          ))}
        </ul>
      )}
    </section>
  );
}

const SecurityChip = ({ icon: Drawing, label, done }: { icon: Icon; label: string; done: boolean }) => (
  <li
    aria-label={`${label}${done ? '已完成' : '未完成'}`}
    className={`flex min-w-max flex-1 items-center justify-center gap-4 rounded-10 px-6 py-7 text-12 font-semibold ${done ? 'bg-white/20' : 'bg-white/8'}`}
  >
    <Drawing className={`size-14 shrink-0 ${done ? '' : 'opacity-60'}`} />
    <span className={done ? '' : 'opacity-70'}>{label}</span>
  </li>
);
