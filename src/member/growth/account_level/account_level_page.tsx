import { observer } from 'mobx-react-lite';
import { buildLoadFailureView } from '@/ui_kit/basics/empty_state';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { CoverBackButton, CoverPage } from '@/ui_kit/cover_page';
import { SkeletonBlock } from '@/ui_kit/motion/skeleton_block';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import { brandColor } from '@/ui_kit/theme/palette';
import { HeroBackdrop } from '../../hero_backdrop';
import type { GrowthProgress } from '../growth_progress';
import { AccountLevelScreen } from './account_level_screen';
import { LevelCard } from './level_card';
import { SignInCard } from './sign_in_card';
import { TaskGroupCard } from './task_group_card';

/** The height of the dark header, which has a rounded edge. */
const HEAD = 'calc(env(safe-area-inset-top, 0px) + 386px)';

export const AccountLevelPage: PageView = observer(() => {
  const screen = useScreen((scope) => new AccountLevelScreen(scope));
  const { progress, nickname } = screen;
  if (!progress && screen.hasFailed) return <LevelFailure onRetry={screen.load} />;
  return (
    <CoverPage
      isBehind
      height={HEAD}
      cover={<LevelBackdrop />}
      title="等级"
      onRefresh={screen.refresh}
      bar={(isFilled) => <CoverBackButton isFilled={isFilled} />}
    >
      <div className="flex min-h-[calc(env(safe-area-inset-top,0px)+354px)] flex-col justify-end px-16 pt-safe">
        {progress && <LevelCard progress={progress} nickname={nickname} />}
      </div>
      <div className="flex flex-col gap-12 px-16 pt-16 pb-[calc(env(safe-area-inset-bottom,0px)+28px)]">
        {progress ? <LevelContent screen={screen} progress={progress} /> : <LevelSkeleton />}
      </div>
    </CoverPage>
  );
});

interface LevelContentProps {
  screen: AccountLevelScreen;
  progress: GrowthProgress;
}

const LevelContent = observer(({ screen, progress }: LevelContentProps) => {
  const { dailyTasks, noviceTasks } = screen;
  return (
    <>
      <CurrentPerk progress={progress} />
      <SignInCard screen={screen} />
      {dailyTasks.length > 0 && (
        <TaskGroupCard screen={screen} title="每日任务" note="每日 0 点重置" rules={dailyTasks} />
      )}
      {noviceTasks.length > 0 && (
        <TaskGroupCard screen={screen} title="新手任务" note="仅可完成一次" rules={noviceTasks} />
      )}
    </>
  );
});

const glow = (color: string) => ({ backgroundImage: `radial-gradient(closest-side, ${color}, transparent)` });

const sparkles = ['top-76 left-64 size-3', 'top-70 right-62 size-5', 'top-142 right-31 size-4'];

const LevelBackdrop = () => (
  <HeroBackdrop top="#1a1454" bottom="#241b62">
    <div
      className="absolute top-42 -left-74 aspect-square h-[min(54%,273px)] rounded-full"
      style={glow(`${brandColor}87`)}
    />
    <div
      className="absolute top-128 -right-48 aspect-square h-[min(43%,216px)] rounded-full"
      style={glow('#38bdf866')}
    />
    {sparkles.map((place) => (
      <span
        key={place}
        className={`absolute rounded-full bg-white shadow-[0_0_7px_2px_#ffffff80] ${place}`}
      />
    ))}
  </HeroBackdrop>
);

const CurrentPerk = ({ progress: { activityEligible, levelPerk } }: { progress: GrowthProgress }) => (
  <section className="rounded-16 border bg-surface px-16 py-14">
    <h2 className="text-11 text-secondary">当前权益</h2>
    <p className="mt-3 text-15 font-bold">{activityEligible ? '已解锁满级活动资格' : levelPerk}</p>
  </section>
);

const LevelSkeleton = () => (
  <div role="status" aria-label="加载中" className="flex flex-col gap-12">
    <SkeletonBlock className="h-70 rounded-16" />
    <SkeletonBlock className="h-156 rounded-16" />
    <SkeletonBlock className="h-210 rounded-16" />
  </div>
);

const LevelFailure = ({ onRetry }: { onRetry: () => void }) => (
  <PageFrame title="等级">{buildLoadFailureView({ title: '成长数据加载失败', onRetry })}</PageFrame>
);
