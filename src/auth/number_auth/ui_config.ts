/*
 * Turns the rendered login page into a description from which the carrier's page can be built to
 * look the same. It measures the number, button and agreement, draws the controls afresh, captures
 * the backdrop and the remaining parts as pictures, and adds colours, texts and font sizes. The
 * three measured parts are required, whereas a picture that fails is left undefined or dropped.
 * currentAppearance gives the caller a key for deciding whether an earlier description still fits.
 */
import { currentOrigin } from '@/core/network';
import { base64Of } from '@/core/values/keys';
import { platformName } from '@/platform/device';
import type { NumberAuthUiConfig, Png, ScreenFrame } from '@/platform/number_auth';
import { drawPng } from '@/platform/pictures';
import { appPalette } from '@/ui_kit/theme/palette';
import { safeArea, textScale } from '@/ui_kit/theme/screen_measures';
import { drawButton, drawCheckBox, type Size } from './drawings';

/** Everything except the checkbox. */
export type NumberAuthLook = Omit<NumberAuthUiConfig, 'privacyChecked'>;

const ALERT_HEIGHT = 216;
const ALERT_MARGIN = 28;
const ALERT_PADDING = 22;
/** Margin around the login button for its slant and shadow. */
const BUTTON_MARGIN = 14;

/** Everything outside the page's state that affects its look. */
export const currentAppearance = () =>
  [
    appPalette().isDark,
    innerWidth,
    innerHeight,
    safeArea('top'),
    safeArea('bottom'),
    ownTextScale(),
    currentOrigin(),
  ].join('|');

/** Describes the login page for the carrier's page; undefined until it is drawn. */
export async function buildNumberAuthUiConfig(
  page: HTMLElement,
  loginButtonText: string,
): Promise<NumberAuthLook | undefined> {
  const numberFrame = frameOf(partOf(page, 'numberAuthNumber'));
  const buttonFrame = frameOf(partOf(page, 'numberAuthLoginButton'));
  const privacyFrame = frameOf(partOf(page, 'numberAuthAgreement'));
  // The number and the button exist only in the form's own-number view, so any other view ends
  // here.
  if (!numberFrame || !buttonFrame || !privacyFrame) return undefined;

  const palette = appPalette();
  // Makes room for slant and shadow: [20, 300, 350, 50] becomes [6, 286, 378, 78]. drawButton
  // insets by the same margin, so the visible button lands on the original frame.
  const loginButtonFrame = grown(buttonFrame, BUTTON_MARGIN);
  // On a screen 390 wide the alert is 334 wide and its button 290; from 416 on, the alert stays at
  // 360.
  const alertWidth = Math.min(360, innerWidth - 2 * ALERT_MARGIN);
  const alertButton: Size = [alertWidth - 2 * ALERT_PADDING, 46];
  // The names must keep the order of the calls below.
  const [backgroundImage, overlays, loginButtonImage, checkedImage, uncheckedImage, alertButtonImage] =
    await Promise.all([
      photograph(partOf(page, 'numberAuthBackdrop'), 1.5),
      photographOverlays(page),
      drawButton([loginButtonFrame[2], loginButtonFrame[3]], {
        margin: BUTTON_MARGIN,
        radius: 15,
        slanted: true,
      }),
      drawCheckBox(true),
      drawCheckBox(false),
      drawButton(alertButton, { radius: 13 }),
    ]);

  return {
    screenWidth: innerWidth,
    screenHeight: innerHeight,
    statusBarHeight: safeArea('top'),
    lightStatusBar: !palette.isDark,
    loginButtonText,
    userAgreementName: '《用户协议》',
    userAgreementUrl: documentAddress('user_agreement'),
    privacyPolicyName: '《隐私政策》',
    privacyPolicyUrl: documentAddress('privacy_policy'),
    backgroundColor: argb(palette.pageBackground),
    textColor: argb(palette.textPrimary),
    mutedColor: argb(palette.textTertiary),
    primaryColor: argb(palette.accent),
    buttonTextColor: argb('#fff'),
    numberFrame,
    loginButtonFrame,
    privacyFrame,
    numberFontSize: 28 * ownTextScale(),
    loginButtonFontSize: 16 * ownTextScale(),
    privacyFontSize: 12 * ownTextScale(),
    checkBoxSize: 18,
    backgroundImage,
    loginButtonImage,
    checkedImage,
    uncheckedImage,
    overlays,
    alertBackgroundColor: argb(palette.surface),
    alertWidth,
    alertHeight: ALERT_HEIGHT,
    alertButtonImage,
  };
}

const partOf = (page: HTMLElement, name: string) =>
  page.querySelector<HTMLElement>(`[data-testid="${name}"]`);

function frameOf(part: HTMLElement | null): ScreenFrame | undefined {
  // A missing part is treated like one without size: the empty DOMRect leads to undefined.
  const { left, top, width, height } = part?.getBoundingClientRect() ?? new DOMRect();
  return width && height ? [left, top, width, height] : undefined;
}

const grown = ([left, top, width, height]: ScreenFrame, by: number): ScreenFrame => [
  left - by,
  top - by,
  width + 2 * by,
  height + 2 * by,
];

/** The parts of the page that the carrier's page shows too. The other login buttons return their action. */
async function photographOverlays(page: HTMLElement) {
  // These parts are plain pictures without an action. A name that is not on the page gives null
  // and is dropped below.
  const names = ['numberAuthBrand', 'numberAuthCarrier', 'numberAuthDivider'];
  const parts = [
    ...names.map((name) => partOf(page, name)),
    ...page.querySelectorAll<HTMLElement>('[data-number-auth-action]'),
  ];
  const overlays = await Promise.all(
    parts.map(async (part) => ({
      image: await photograph(part, devicePixelRatio),
      frame: frameOf(part),
      action: part?.dataset.numberAuthAction,
    })),
  );
  // Keeps only parts with both a picture and a frame, since one is of no use without the other.
  return overlays.flatMap(({ image, frame, action }) => (image && frame ? [{ image, frame, action }] : []));
}

/** Captures a part of the page; undefined if it is missing or cannot be drawn. */
async function photograph(part: HTMLElement | null, scale: number): Promise<Png> {
  // An element that is not displayed has an offsetWidth of 0.
  if (!part?.offsetWidth) return undefined;
  try {
    return base64Of(new Uint8Array(await (await drawPng(part, scale)).arrayBuffer()));
  } catch {
    return undefined;
  }
}

/**
 * Trailing slashes of the origin are removed, so the path does not begin with two.
 */
const documentAddress = (key: string) =>
  `${currentOrigin().replace(/\/+$/, '')}/h5/page/${key}?platform=${platformName()}`;

/**
 * Font sizes are passed unscaled on ohos: the number is 28 there and 28 times the text scale
 * elsewhere.
 */
const ownTextScale = () => (platformName() === 'ohos' ? 1 : textScale());

/** "#fff" and "#22c55e" as an opaque 32-bit number. */
function argb(color: string): number {
  // Doubles each digit of the short form, so "fff" becomes "ffffff". Six digits do not match the
  // pattern and stay as they are.
  const digits = color.slice(1).replace(/^(.)(.)(.)$/, '$1$1$2$2$3$3');
  // Added and not combined with a bitwise OR, which would give a negative number: white is
  // 4294967295 here and would be -1.
  return 0xff000000 + Number.parseInt(digits, 16);
}
