import { observer } from 'mobx-react-lite';
import { useLayoutEffect, useRef } from 'react';
import { GradientPrimaryButton, PrimaryActionButton } from '@/ui_kit/basics/action_buttons';
import { FootBar } from '@/ui_kit/basics/foot_bar';
import { LoadingIndicator } from '@/ui_kit/basics/loading_indicator';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { Tappable } from '@/ui_kit/basics/tappable';
import { PullToRefreshList } from '@/ui_kit/lists/pull_to_refresh_list';
import { StackedGameIcons } from '@/ui_kit/media/stacked_game_icons';
import { SkeletonBlock } from '@/ui_kit/motion/skeleton_block';
import { type PageView, useBack } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import HintIcon from '~icons/ic/round-sports-esports';
import {
  type Direction,
  isAtContract,
  isCancellable,
  isRefused,
  type OnboardingApplication,
  showsAdviser,
} from '../application';
import { AgreementStep } from './agreement_step';
import { OfflineContractCard } from './contract_card';
import { OnboardingDepositCard } from './deposit_card';
import { MainQuestCard, OnboardingRouteCard } from './intro_step';
import { nextStepOf } from './next_step';
import { OnboardingScreen } from './onboarding_screen';
import {
  ApplicationProgressCard,
  EligibilityNoticeCard,
  OnboardingAdviserCard,
  ProgressHistorySection,
} from './progress_cards';
import { DirectionPicker, GamePicker } from './service_picker';
import { OnboardingStepBar } from './step_bar';

interface OnboardingParams {
  /** The provider's current directions, if opened from the centre. */
  existing?: readonly Direction[];
}

export const OnboardingPage: PageView<OnboardingParams> = observer(({ existing, close }) => {
  const screen = useScreen((scope) => new OnboardingScreen(scope, existing, close));
  const { isLoaded, isSelecting, stage, failure } = screen;
  useBack(screen.earlierStage && screen.stepBack);
  const scroller = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: every stage begins at its top
  useLayoutEffect(() => {
    scroller.current?.scrollTo(0, 0);
  }, [stage, isSelecting]);
  return (
    <PageFrame glow title={screen.title} foot={isLoaded && isSelecting && <ActionBar screen={screen} />}>
      {isLoaded || failure ? (
        <PullToRefreshList
          ref={scroller}
          rows={isLoaded ? [screen] : []}
          keyOf={() => 'content'}
          row={() => <Content screen={screen} />}
          onRefresh={screen.load}
          failure={failure}
          className="px-16 pt-8 pb-24"
        />
      ) : (
        <div className="flex flex-col gap-14 px-16 pt-8">
          <SkeletonBlock className="h-152 rounded-[24px]" />
          <SkeletonBlock className="h-120 rounded-20" />
          <SkeletonBlock className="h-260 rounded-20" />
        </div>
      )}
    </PageFrame>
  );
});

interface ScreenProps {
  screen: OnboardingScreen;
}

const Content = observer(({ screen }: ScreenProps) => (
  <div inert={screen.scope.isBusy('submit')} className="flex flex-col gap-14">
    {screen.isSelecting ? (
      <>
        <OnboardingStepBar stage={screen.stage} />
        <Selecting screen={screen} />
      </>
    ) : (
      <UnderWay screen={screen} application={screen.application!} />
    )}
  </div>
));

const Selecting = observer(({ screen }: ScreenProps) => {
  const { stage, application, capabilities, scope } = screen;
  if (stage === 'intro') {
    return (
      <>
        {application && <ApplicationProgressCard application={application} />}
        <MainQuestCard screen={screen} />
        <OnboardingRouteCard />
      </>
    );
  }
  if (stage === 'agreement') {
    const isFirst = !screen.earlierStage;
    return (
      <>
        {isFirst && application && isRefused(application) && (
          <ApplicationProgressCard application={application} />
        )}
        <AgreementStep accepted={screen.isAgreed} onToggle={screen.toggleAgreed} />
      </>
    );
  }
  if (!screen.canApply) {
    return (
      <EligibilityNoticeCard
        capabilities={capabilities}
        busy={scope.isBusy('wallet')}
        onFix={screen.openWalletSetup}
      />
    );
  }
  return stage === 'games' ? <GamePicker screen={screen} /> : <DirectionPicker screen={screen} />;
});

interface UnderWayProps extends ScreenProps {
  application: OnboardingApplication;
}

const UnderWay = observer(({ screen, application }: UnderWayProps) => {
  const { scope, progress } = screen;
  return (
    <>
      <ApplicationProgressCard application={application} />
      {isAtContract(application) && <OfflineContractCard screen={screen} />}
      {application.status === 'DEPOSIT_PENDING' && <OnboardingDepositCard screen={screen} />}
      {showsAdviser(application) && (
        <OnboardingAdviserCard
          application={application}
          busy={scope.isBusy('chat')}
          onChat={screen.openAdviserChat}
        />
      )}
      {progress.length > 0 && <ProgressHistorySection events={progress} />}
      {isCancellable(application) && (
        <Tappable
          label="取消当前申请"
          disabled={scope.isBusy('cancel')}
          onTap={screen.cancel}
          press="shrink"
          className="mt-6 flex min-h-46 w-full items-center justify-center rounded-[15px] border border-danger/30 bg-surface text-14 font-bold text-danger"
        >
          {scope.isBusy('cancel') ? <LoadingIndicator className="text-danger" /> : '取消当前申请'}
        </Tappable>
      )}
    </>
  );
});

const ActionBar = observer(({ screen }: ScreenProps) => {
  const { label, go, hint, games = [] } = nextStepOf(screen);
  return (
    <FootBar>
      {hint && (
        <p className="mb-10 flex items-center gap-8 text-12 text-secondary">
          {games.length ? (
            <StackedGameIcons games={games} size={22} step={14} showsRest />
          ) : (
            <HintIcon className="m-3 size-16 shrink-0 text-accent" />
          )}
          <span className="line-clamp-4 min-w-0">{hint}</span>
        </p>
      )}
      <div className="flex gap-10">
        {screen.earlierStage && (
          <div className="w-96 shrink-0">
            <PrimaryActionButton primary={false} label="上一步" onPressed={screen.stepBack} />
          </div>
        )}
        <div className="min-w-0 grow">
          <GradientPrimaryButton
            flat
            label={label}
            busy={screen.scope.isBusy('submit') || screen.scope.isBusy('wallet')}
            onPressed={go}
          />
        </div>
      </div>
    </FootBar>
  );
});
