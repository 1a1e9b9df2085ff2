import { objectOf, textOf } from '@/core/values/readers';
import { askHost, callHost, HostError } from './host_channels';

/*
 * The mobile carrier vouches for the number of this phone's SIM card. Its kit lives in the native shell and
 * asks the user on a page of its own, which the app dresses.
 */

const CHANNEL = 'quintor/number_auth';
const PATIENCE_MS = 8000;

const CARRIER_NAMES: Record<string, string> = { CMCC: '中国移动', CUCC: '中国联通', CTCC: '中国电信' };

/** Whether the carrier would vouch. When not, its code says why; "" is as good as no reason. */
type NumberAuthAvailability = { isAvailable: boolean; carrier: string; code: string };

export async function prepareNumberAuth(secret: string): Promise<NumberAuthAvailability> {
  const answer = await askHost(CHANNEL, 'prepare', { secret });
  const { available, carrier, code } = objectOf(answer);
  const name = textOf(carrier);
  return {
    isAvailable: available === true,
    carrier: CARRIER_NAMES[name.toUpperCase()] ?? name,
    code: textOf(code),
  };
}

/** Left, top, width and height on the screen. */
export type ScreenFrame = [number, number, number, number];
/** A picture as PNG in Base64; none when it could not be made. */
export type Png = string | undefined;
/** 32 bits, opacity first. */
type ArgbColor = number;

/** How the carrier's page is to look, so that it passes for one of the app's own. */
export interface NumberAuthUiConfig {
  screenWidth: number;
  screenHeight: number;
  statusBarHeight: number;
  lightStatusBar: boolean;
  loginButtonText: string;
  userAgreementName: string;
  userAgreementUrl: string;
  privacyPolicyName: string;
  privacyPolicyUrl: string;
  backgroundColor: ArgbColor;
  textColor: ArgbColor;
  mutedColor: ArgbColor;
  primaryColor: ArgbColor;
  buttonTextColor: ArgbColor;
  numberFrame: ScreenFrame;
  loginButtonFrame: ScreenFrame;
  privacyFrame: ScreenFrame;
  numberFontSize: number;
  loginButtonFontSize: number;
  privacyFontSize: number;
  checkBoxSize: number;
  backgroundImage: Png;
  loginButtonImage: Png;
  checkedImage: Png;
  uncheckedImage: Png;
  /** Pieces of the app's page to lie over the background. A tap on one with an action ends the page with it. */
  overlays: { image: Png; frame: ScreenFrame; action: string | undefined }[];
  privacyChecked: boolean;
  alertBackgroundColor: ArgbColor;
  alertWidth: number;
  alertHeight: number;
  alertButtonImage: Png;
}

/** What became of the carrier's page. */
export type NumberAuthOutcome =
  | { kind: 'token'; token: string }
  | { kind: 'action'; action: string }
  | { kind: 'cancelled' | 'failed'; code: string };

type NumberAuthResult = {
  outcome: NumberAuthOutcome;
  /** The tick beside the terms when the page closed; undefined when the shell did not say. */
  isAgreed: boolean | undefined;
};

/** Shows the carrier's page and waits until it has closed. */
export async function askForNumberToken(config: NumberAuthUiConfig): Promise<NumberAuthResult> {
  try {
    return readResult(await callHost(CHANNEL, 'login', { ...config, timeoutMs: PATIENCE_MS }));
  } catch (error) {
    const code = error instanceof HostError && !error.isNoHandler ? error.code : '';
    return { outcome: { kind: 'failed', code }, isAgreed: undefined };
  }
}

/** Closes the carrier's page; who waits for it hears that it was cancelled. */
export const dismissNumberAuth = () => askHost(CHANNEL, 'dismiss');

function readResult(answer: unknown): NumberAuthResult {
  const json = objectOf(answer);
  const isAgreed = typeof json.privacyChecked === 'boolean' ? json.privacyChecked : undefined;
  return { outcome: readOutcome(json), isAgreed };
}

function readOutcome({ outcome, ...json }: Record<string, unknown>): NumberAuthOutcome {
  const token = textOf(json.token);
  const action = textOf(json.action);
  const code = textOf(json.code);
  if (outcome === 'token' && token) return { kind: 'token', token };
  if (outcome === 'cancelled') return { kind: 'cancelled', code };
  if (outcome === 'switched') return { kind: 'action', action: 'switch' };
  if (outcome === 'action' && action) return { kind: 'action', action };
  return { kind: 'failed', code };
}
