import type { OnboardableGame } from '../application';
import type { OnboardingScreen } from './onboarding_screen';

/** The button and hint at the bottom of the page. */
interface NextStep {
  label: string;
  /** Undefined disables the button. */
  go?: () => void;
  hint?: string;
  /** Games whose icons are shown before the hint. */
  games?: readonly OnboardableGame[];
}

export function nextStepOf(screen: OnboardingScreen): NextStep {
  switch (screen.stage) {
    case 'intro':
      return afterIntro(screen);
    case 'agreement':
      return { label: '同意并继续', go: screen.isAgreed ? () => screen.goTo('games') : undefined };
    case 'games':
      return afterGames(screen);
    case 'directions':
      return toSubmit(screen);
  }
}

function afterIntro({ capabilities, load, goTo, openWalletSetup }: OnboardingScreen): NextStep {
  if (!capabilities) return { label: '重新检查资格', go: load };
  if (capabilities.staff) return { label: '员工账号不能申请' };
  if (capabilities.providerApplicationAllowed) return { label: '下一步', go: () => goTo('agreement') };
  return { label: capabilities.realNameVerified ? '去开通钱包' : '先去实名认证', go: openWalletSetup };
}

function afterGames({ selection, canApply, goTo }: OnboardingScreen): NextStep {
  const games = selection.chosenGames;
  return {
    label: '下一步：选服务方向',
    go: games.length && canApply ? () => goTo('directions') : undefined,
    hint: games.length ? `已选游戏：${games.map(({ name }) => name).join('、')}` : '还没选游戏',
    games,
  };
}

const toSubmit = ({ selection, canApply, isForMore, submit }: OnboardingScreen): NextStep => ({
  label: isForMore ? '提交新增申请' : '提交申请',
  go: canApply && !selection.fault ? submit : undefined,
  hint: selection.summary,
  games: selection.chosenGames,
});
