/*
 * Gathers the routes and controls of the features into one list and one object. Routes are passed
 * on as they are. Controls take the world as their first argument, and are bound to one sandbox's
 * world here, so that tests pass just the options. The type of the bound controls is derived from
 * the same object, so a control added there appears in both. A feature that isn't listed here
 * contributes nothing to either.
 */
import { announcementControls, announcementRoutes } from './announcements/routes';
import { authControls, authRoutes } from './auth/routes';
import { badgeControls, badgeRoutes } from './badges/routes';
import { chatControls } from './chat/controls';
import { groupControls } from './chat/groups/controls';
import { groupRoutes } from './chat/groups/routes';
import { peopleControls } from './chat/people/controls';
import { chatRoutes } from './chat/routes';
import { chatBackgroundRoutes } from './chat_backgrounds/routes';
import { communityControls, communityRoutes } from './community/routes';
import { baseControls } from './control';
import { desktopLoginControls, desktopLoginRoutes } from './desktop_login/routes';
import { favouriteRoutes } from './favourites/routes';
import { followControls, followRoutes } from './follows/routes';
import { gameRoutes } from './games/routes';
import { giftControls } from './gifts/giving';
import { giftRoutes } from './gifts/routes';
import { memberControls, memberRoutes } from './member/routes';
import { miniProgramRoutes } from './mini_programs/routes';
import { noticeControls, noticeRoutes } from './notices/routes';
import { orderControls } from './orders/controls';
import { deskRoutes } from './orders/desk/routes';
import { quoteRoutes } from './orders/quotes/routes';
import { orderRoutes } from './orders/routes';
import { splitRoutes } from './orders/splits/routes';
import { phraseRoutes } from './phrases/routes';
import { premiumIdControls, premiumIdRoutes } from './premium_ids/routes';
import { profileRoutes } from './profile/routes';
import { careerControls } from './providers/career/controls';
import { contractRoutes } from './providers/contracts/routes';
import { hrDeskRoutes } from './providers/desk/routes';
import { onboardingRoutes } from './providers/onboarding/routes';
import { ownProviderRoutes } from './providers/own_routes';
import { rightRoutes } from './providers/rights/routes';
import { providerControls, providerRoutes } from './providers/routes';
import { referralRoutes } from './referral/routes';
import { reportControls, reportRoutes } from './reports/routes';
import type { Routes } from './routes';
import { securityControls, securityRoutes } from './security/routes';
import { settingsControls, settingsRoutes } from './settings/routes';
import { shortVideoRoutes } from './short_videos/routes';
import { staffRoutes } from './staff/routes';
import { stickerRoutes } from './stickers/routes';
import { userRoutes } from './user/routes';
import { walletControls } from './wallet/controls';
import { walletRoutes } from './wallet/routes';
import { weatherRoutes } from './weather/routes';
import type { World } from './world';
import { youthModeControls, youthModeRoutes } from './youth_mode/routes';

/** The routes of all features. Their controls are listed below. */
export const routes: Routes[] = [
  announcementRoutes,
  authRoutes,
  badgeRoutes,
  chatRoutes,
  chatBackgroundRoutes,
  communityRoutes,
  desktopLoginRoutes,
  favouriteRoutes,
  followRoutes,
  gameRoutes,
  giftRoutes,
  groupRoutes,
  providerRoutes,
  ownProviderRoutes,
  memberRoutes,
  miniProgramRoutes,
  onboardingRoutes,
  contractRoutes,
  hrDeskRoutes,
  rightRoutes,
  noticeRoutes,
  orderRoutes,
  splitRoutes,
  quoteRoutes,
  deskRoutes,
  phraseRoutes,
  profileRoutes,
  premiumIdRoutes,
  referralRoutes,
  reportRoutes,
  securityRoutes,
  settingsRoutes,
  shortVideoRoutes,
  staffRoutes,
  stickerRoutes,
  userRoutes,
  walletRoutes,
  weatherRoutes,
  youthModeRoutes,
];

/**
 * All controls share one set of names. If two features used the same name, the later spread would
 * silently replace the earlier one, in the type as well.
 */
export const controls = {
  ...baseControls,
  ...announcementControls,
  ...authControls,
  ...badgeControls,
  ...careerControls,
  ...chatControls,
  ...communityControls,
  ...desktopLoginControls,
  ...followControls,
  ...giftControls,
  ...groupControls,
  ...providerControls,
  ...memberControls,
  ...noticeControls,
  ...orderControls,
  ...peopleControls,
  ...premiumIdControls,
  ...reportControls,
  ...securityControls,
  ...settingsControls,
  ...walletControls,
  ...youthModeControls,
};

/**
 * Removes the world from a control's parameters and keeps the rest with its result. For example,
 * `(world, { ms }) => void` becomes `({ ms }) => void`. Optional options stay optional, as in
 * `expireTokens()`. Anything that is not a function taking a world first becomes `never`, and so
 * can't be called.
 */
type Bound<F> = F extends (world: World, ...options: infer O) => infer R ? (...options: O) => R : never;

/**
 * Maps name by name, so that each control keeps its own options and result instead of sharing one
 * general signature.
 */
export type Controls = { [Name in keyof typeof controls]: Bound<(typeof controls)[Name]> };

/** The controls of one sandbox, as functions for tests. */
export function controlsOf(world: World): Controls {
  // `Object.entries` merges the controls into one union of functions that can't be called with
  // general options, hence the cast. From here on the compiler no longer checks options by name;
  // callers get that check from `Controls`.
  const unbound = Object.entries(controls) as [string, (world: World, ...options: unknown[]) => unknown][];
  // Each wrapper holds on to this world, so the controls of two sandboxes don't mix. `run` is
  // called without its object, so a control must not use `this`.
  const bound = unbound.map(([name, run]) => [name, (...options: unknown[]) => run(world, ...options)]);
  return Object.fromEntries(bound);
}
