import { observer } from 'mobx-react-lite';
import { backendToday } from '@/core/values/backend_time';
import { Tappable } from '@/ui_kit/basics/tappable';
import CheckIcon from '~icons/ic/round-check';
import MissedIcon from '~icons/ic/round-close';
import CalendarIcon from '~icons/ic/round-event-available';
import type { AccountLevelScreen } from './account_level_screen';

type DayState = 'checked' | 'missed' | 'today' | 'later';

const DAY = 86_400_000;

/** Returns the days of this week, Monday to Sunday. */
export function weekOf(today: string, checkedDays: readonly string[], isSignedIn: boolean) {
  // Calculated in UTC, where every day has 24 hours.
  const now = new Date(today);
  const weekday = (now.getUTCDay() + 6) % 7;
  return ['一', '二', '三', '四', '五', '六', '日'].map((label, index) => {
    const day = new Date(now.getTime() + (index - weekday) * DAY).toISOString().slice(0, 10);
    const isToday = index === weekday;
    const isChecked = checkedDays.includes(day) || (isToday && isSignedIn);
    const open: DayState = isToday ? 'today' : 'later';
    const state: DayState = isChecked ? 'checked' : index < weekday ? 'missed' : open;
    return { label, isToday, state };
  });
}

const STRONG = 'bg-[#17171f] text-white dark:bg-white dark:text-[#17171f]';

const dayLooks: Record<DayState, string> = {
  checked: STRONG,
  missed: 'bg-[#ef4444]/8 text-[#ef4444]',
  today: 'bg-page-background text-primary inset-ring inset-ring-[#17171f] dark:inset-ring-white',
  later: 'bg-page-background text-secondary',
};

const dayWords: Record<DayState, string> = { checked: '已签到', missed: '未签到', today: '今天', later: '' };

export const SignInCard = observer(({ screen }: { screen: AccountLevelScreen }) => {
  const { signInRule, progress, isSignedInToday } = screen;
  const task = signInRule && progress?.taskProgress.get(signInRule.ruleCode);
  const reward = signInRule?.growthValue ?? 0;
  const week = weekOf(backendToday(), task?.weekCheckedDates ?? [], isSignedInToday);
  return (
    <section className="rounded-16 border bg-surface p-16">
      <div className="flex items-center justify-between gap-12">
        <div>
          <h2 className="text-15 font-extrabold">每日签到</h2>
          <p className="mt-2 text-12 text-secondary tabular-nums">已连续 {task?.streakDays ?? 0} 天</p>
        </div>
        <SignInButton screen={screen} reward={reward} />
      </div>
      <ol className="mt-17 grid grid-cols-7">
        {week.map(({ label, isToday, state }) => (
          <li key={label} className="flex flex-col items-center gap-6">
            <span
              role="img"
              aria-label={`周${label}${dayWords[state]}`}
              className={`flex size-34 items-center justify-center rounded-full text-10 font-extrabold tabular-nums transition-colors duration-220 ${dayLooks[state]}`}
            >
              {state === 'checked' && <CheckIcon className="size-15" />}
              {state === 'missed' && <MissedIcon className="size-15" />}
              {(state === 'today' || state === 'later') && reward}
            </span>
            <span className={`text-10 text-secondary ${isToday ? 'font-bold' : 'font-medium'}`}>{label}</span>
          </li>
        ))}
      </ol>
    </section>
  );
});

const SignInButton = observer(({ screen, reward }: { screen: AccountLevelScreen; reward: number }) => {
  const { isSignedInToday, isSigningIn, progress, canSignIn, signIn } = screen;
  const isOver = isSignedInToday || !!progress?.maxLevelReached;
  const state = progress?.maxLevelReached ? '已满级' : `签到 +${reward}`;
  const label = isSignedInToday ? '已签到' : state;
  const ButtonIcon = isSignedInToday ? CheckIcon : CalendarIcon;
  return (
    <Tappable
      disabled={!canSignIn}
      onTap={signIn}
      press="shrink"
      className={`tap flex min-h-36 shrink-0 items-center gap-5 rounded-12 px-14 text-12 font-bold tabular-nums duration-220 ${
        isOver ? 'bg-page-background text-secondary' : STRONG
      }`}
    >
      <ButtonIcon className="size-14" />
      {isSigningIn ? '签到中' : label}
    </Tappable>
  );
});
