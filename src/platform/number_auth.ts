import { objectOf, textOf } from '@/core/values/readers';
import { askHost, callHost, HostError } from './host_channels';

/*
 * Login with the phone number of the SIM card, which the mobile carrier confirms. The native shell shows the
 * carrier's own page, whose look the app defines.
 */

const CHANNEL = 'quintor/number_auth';
const LOGIN_TIMEOUT_MS = 8000;

const CARRIER_NAMES: Record<string, string> = { CMCC: '中国移动', CUCC: '中国联通', CTCC: '中国电信' };

/** Whether the carrier offers this login. `code` gives the reason if not, and may be "". */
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

/** Left, top, width and height. */
export type ScreenFrame = [number, number, number, number];
/** A PNG in Base64; undefined if it could not be drawn. */
export type Png = string | undefined;
/** 32 bits, alpha first. */
type ArgbColor = number;

/** The look of the carrier's page, made to match the app. */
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
  /** Pictures of parts of the app's page over the background. Tapping one with an action closes the page. */
  overlays: { image: Png; frame: ScreenFrame; action: string | undefined }[];
  privacyChecked: boolean;
  alertBackgroundColor: ArgbColor;
  alertWidth: number;
  alertHeight: number;
  alertButtonImage: Png;
}

/** How the carrier's page ended. */
export type NumberAuthOutcome =
  | { kind: 'token'; token: string }
  | { kind: 'action'; action: string }
  | { kind: 'cancelled' | 'failed'; code: string };

type NumberAuthResult = {
  outcome: NumberAuthOutcome;
  /** Whether the terms were ticked when the page closed; undefined if the shell did not say. */
  isAgreed: boolean | undefined;
};

/** Shows the carrier's page and waits until it closes. */
export async function askForNumberToken(config: NumberAuthUiConfig): Promise<NumberAuthResult> {
  try {
    return readResult(await callHost(CHANNEL, 'login', { ...config, timeoutMs: LOGIN_TIMEOUT_MS }));
  } catch (error) {
    const code = error instanceof HostError && !error.isNoHandler ? error.code : '';
    return { outcome: { kind: 'failed', code }, isAgreed: undefined };
  }
}

/** Closes the carrier's page. Its result is "cancelled". */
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
