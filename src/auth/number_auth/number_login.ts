/*
 * Runs one-tap login from the carrier check to the finished sign-in. check asks the backend for
 * the key and prepares the carrier; if that succeeds, start waits for a still, idle login page,
 * describes it and opens the carrier's page in the same look. The user's answer then signs in,
 * opens another form or changes nothing. A change of theme makes the picture stale, so the page is
 * closed, described again and reopened. Work runs under the scope's keys "carrier", "number" and
 * "submit", and the first two also drive isChecking and isRunning.
 */
import { makeAutoObservable, when } from 'mobx';
import { appearance } from '@/core/config/appearance';
import { networkMonitor } from '@/core/network';
import { lifecycle } from '@/platform/lifecycle';
import {
  askForNumberToken,
  dismissNumberAuth,
  type NumberAuthOutcome,
  type NumberAuthUiConfig,
  prepareNumberAuth,
} from '@/platform/number_auth';
import { showWarningToast } from '@/ui_kit/overlays/toasts';
import type { ScreenScope } from '@/ui_kit/screen_model';
import type { LoginScreen } from '../login/login_screen';
import { fetchNumberAuthSecret, loginWithNumberToken } from '../login_api';
import { numberAuthErrorText } from './error_texts';
import type { NumberAuthLook } from './ui_config';

const UNAVAILABLE = { isAvailable: false, carrier: '', reason: '' };

/**
 * Without a key from the backend the reason stays empty, which the form shows as a general notice
 * without a retry link.
 */
async function askCarrier(): Promise<typeof UNAVAILABLE> {
  const secret = await fetchNumberAuthSecret();
  if (!secret) return UNAVAILABLE;
  const { isAvailable, carrier, code } = await prepareNumberAuth(secret);
  const reason = numberAuthErrorText(code) ?? '请开启移动数据后重试，或使用手机号验证码登录';
  return { isAvailable, carrier, reason: isAvailable ? '' : reason };
}

/** One-tap login with the number of the SIM card, on a page of the carrier. */
export class NumberLogin {
  /** The carrier's status. */
  carrier = UNAVAILABLE;
  isSigningIn = false;
  /** The login page's element, which the carrier's page imitates. */
  private page: HTMLElement | null = null;
  /**
   * The last description, with a key of everything it was made for.
   */
  private look: { madeFor: string; config: NumberAuthLook } | undefined;

  constructor(
    private readonly scope: ScreenScope,
    private readonly login: LoginScreen,
  ) {
    // autoBind lets the forms pass start and check as bare handlers. With deep: false only
    // assignments are tracked, so carrier must be replaced as a whole and not changed in place.
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
    // The carrier requires mobile data, which may have been off.
    scope.listen(
      () => networkMonitor.availability === 'online',
      (isOnline) => isOnline && !this.isAvailable && this.check(),
    );
  }

  get isAvailable() {
    return this.carrier.isAvailable;
  }

  /** The reason why one-tap login is unavailable. */
  get reason() {
    return this.scope.failure('carrier') ?? this.carrier.reason;
  }

  get isChecking() {
    return this.scope.isBusy('carrier');
  }

  /** True from the first preparation of the carrier's page until the user has answered it. */
  get isRunning() {
    return this.scope.isBusy('number');
  }

  get buttonLabel() {
    return this.login.registrationAllowed ? '一键登录/注册' : '一键登录';
  }

  drawnAs(page: HTMLElement | null) {
    this.page = page;
  }

  check() {
    return this.scope.latest('carrier', askCarrier, (carrier) => {
      // Must come before start, which returns at once while isAvailable is false. start is not
      // awaited, so the check does not last as long as the carrier's page.
      this.carrier = carrier;
      void this.start();
    });
  }

  async start() {
    if (!this.isAvailable) return;
    await this.scope.act('number', async () => {
      // Readiness is checked anew in each round. A change of theme gives true and leads to another
      // round; a cancel by the user gives false and ends the loop.
      while ((await this.isReady()) && (await this.openCarrierPage()));
    });
  }

  /** The carrier's page may open only over an idle login page. */
  private async isReady() {
    // Waits first and checks afterwards, because the user may open another form or leave the app
    // in the meantime.
    await allStill();
    const isOnTop = this.page !== null && !this.page.closest('[inert]');
    const { form, isSubmitting } = this.login;
    return (
      this.scope.isOpen && isOnTop && form === 'number' && !isSubmitting && lifecycle.state === 'resumed'
    );
  }

  /** Returns whether the page has to be opened again. */
  private async openCarrierPage(): Promise<boolean> {
    if (!isOnline()) {
      showWarningToast('当前网络不可用，正在重新连接');
      return false;
    }
    // Building the description takes time. If the theme differs afterwards, the pictures show the
    // old one, so the caller's loop starts over.
    const { theme } = appearance;
    const config = await this.dress();
    if (!this.scope.isOpen) return false;
    if (appearance.theme !== theme) return true;
    if (!config) {
      showWarningToast('一键登录页面准备失败，请稍后重试');
      return false;
    }
    const isToOpenAgain = await this.scope.act('submit', () => this.askUser(config));
    // Anything but true from act ends the loop.
    return isToOpenAgain === true;
  }

  /**
   * Shows the carrier's page and acts on the answer. Returns true only if the page closed because
   * of the theme and the login page is still open.
   */
  private async askUser(config: NumberAuthUiConfig): Promise<boolean> {
    const { theme } = appearance;
    const hasThemeChanged = () => appearance.theme !== theme;
    // Closing the carrier's page makes the pending request below return with a cancelled outcome.
    const stopWatching = when(hasThemeChanged, () => void dismissNumberAuth());
    const { outcome, isAgreed } = await askForNumberToken(config);
    // Tells the two kinds of "dismissed" apart: without a changed theme it is an ordinary cancel.
    const wasDismissed = hasThemeChanged();
    stopWatching();

    if (!this.scope.isOpen) return false;
    // The checkbox is taken over even after a cancel, so a reopened page shows it as the user left
    // it.
    if (isAgreed !== undefined) this.login.agree(isAgreed);
    if (!isAboutTheme(outcome, wasDismissed)) {
      await this.follow(outcome);
      return false;
    }
    // Also ends when the login page closes; otherwise the wait could outlive it.
    await when(() => lifecycle.state === 'resumed' || !this.scope.isOpen);
    // The native shell may notice a new theme before the page does.
    await when(hasThemeChanged, { timeout: 1500 }).catch(() => undefined);
    return this.scope.isOpen;
  }

  /**
   * A cancelled outcome matches no branch, so the current form stays open.
   */
  private async follow(outcome: NumberAuthOutcome) {
    if (outcome.kind === 'token') await this.signIn(outcome.token);
    if (outcome.kind === 'action' && outcome.action === 'password') this.login.open('password');
    if (outcome.kind === 'action' && outcome.action === 'switch') this.login.open('sms');
    if (outcome.kind === 'failed') {
      showWarningToast(numberAuthErrorText(outcome.code) ?? '本机号码一键登录失败，请使用验证码登录');
      this.login.open('sms');
    }
  }

  private async signIn(token: string) {
    this.isSigningIn = true;
    try {
      await this.login.signIn(() => loginWithNumberToken(token, this.login.registrationAllowed === true));
    } finally {
      this.isSigningIn = false;
    }
  }

  /** Measures and captures the page, unless it is unchanged. */
  private async dress(): Promise<NumberAuthUiConfig | undefined> {
    const { buildNumberAuthUiConfig, currentAppearance } = await import('./ui_config');
    if (!this.page) return undefined;
    // Each of these is visible in the pictures or texts, so a change in one requires a new
    // description. The agreement is left out because it is added afresh on each call.
    const madeFor = [currentAppearance(), this.carrier.carrier, this.buttonLabel].join('|');
    if (this.look?.madeFor !== madeFor) {
      const config = await buildNumberAuthUiConfig(this.page, this.buttonLabel);
      // A failed build stores undefined, so the next call tries again.
      this.look = config && { madeFor, config };
    }
    return this.look && { ...this.look.config, privacyChecked: this.login.isAgreed };
  }
}

const isOnline = () =>
  networkMonitor.availability === 'online' || networkMonitor.checkConnectivity() === 'online';

/** Whether the page closed only because the theme has changed. */
const isAboutTheme = (outcome: NumberAuthOutcome, wasDismissed: boolean) =>
  outcome.kind === 'cancelled' &&
  (outcome.code === 'theme_changed' || (outcome.code === 'dismissed' && wasDismissed));

/** Waits until the page shows its theme and all finite animations have ended. */
async function allStill() {
  const { dataset } = document.documentElement;
  while (dataset.theme && dataset.theme !== appearance.theme) await new Promise(requestAnimationFrame);
  // An endless animation has an infinite end time and would block the wait for good. One without
  // an effect gives NaN and is skipped too.
  const isEnding = (motion: Animation) =>
    Number.isFinite(Number(motion.effect?.getComputedTiming().endTime)) && motion.playState === 'running';
  const motions = document.getAnimations?.().filter(isEnding) ?? [];
  // A cancelled animation rejects its promise, which must not stop the login.
  await Promise.allSettled(motions.map((motion) => motion.finished));
  await new Promise(requestAnimationFrame);
}
