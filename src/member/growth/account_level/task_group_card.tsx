import { observer } from 'mobx-react-lite';
import { Tappable } from '@/ui_kit/basics/tappable';
import ChevronIcon from '~icons/ic/round-chevron-right';
import type { GrowthRule, TaskProgress } from '../growth_progress';
import type { AccountLevelScreen } from './account_level_screen';

/** The reward of a task and its progress. */
export function taskStatus(rule: GrowthRule, task: TaskProgress | undefined, isMaxLevel: boolean): string {
  if (isMaxLevel) return '成长值已封顶';
  const reward = `+${rule.growthValue} 成长值 · `;
  if (rule.onceOnly) return reward + (task?.completed ? '已完成' : '待完成');
  const limit = task?.dailyLimit ?? rule.dailyLimit;
  return `${reward}今日 ${Math.min(task?.todayCount ?? 0, limit)}/${limit}`;
}

interface TaskGroupCardProps {
  screen: AccountLevelScreen;
  title: string;
  note: string;
  rules: readonly GrowthRule[];
}

export const TaskGroupCard = observer(({ screen, title, note, rules }: TaskGroupCardProps) => {
  const { taskProgress, maxLevelReached } = screen.progress!;
  return (
    <section className="rounded-16 border bg-surface">
      <div className="flex items-baseline justify-between gap-12 px-16 pt-14 pb-4">
        <h2 className="text-13 font-bold">{title}</h2>
        <p className="text-11 text-secondary">{note}</p>
      </div>
      <ul className="divide-y px-16">
        {rules.map((rule) => {
          const task = taskProgress.get(rule.ruleCode);
          const isOpen = !maxLevelReached && !task?.completed;
          return (
            <li key={rule.ruleCode} className="flex items-center justify-between gap-12 py-12">
              <div className="min-w-0">
                <p className="text-13 font-medium">{rule.ruleName}</p>
                <p className="mt-2 text-11 text-secondary tabular-nums">
                  {taskStatus(rule, task, maxLevelReached)}
                </p>
              </div>
              <Tappable
                disabled={!isOpen}
                label={isOpen ? `${rule.ruleName}，去完成` : undefined}
                onTap={() => screen.explain(rule)}
                className={`tap flex min-h-30 shrink-0 items-center rounded-[9px] bg-page-background px-12 text-12 font-semibold ${
                  isOpen ? 'pe-8' : 'text-secondary'
                }`}
              >
                {isOpen ? '去完成' : maxLevelReached ? '已满级' : '已完成'}
                {isOpen && <ChevronIcon className="size-14 rtl:-scale-x-100" />}
              </Tappable>
            </li>
          );
        })}
      </ul>
    </section>
  );
});
