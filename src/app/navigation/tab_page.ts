import type { ReactNode, Ref } from 'react';
import type { MainTabRequest } from './shell_requests';

/** What the main shell may ask of a tab's page. */
export interface TabActions {
  /** A double tap on the tab while it is shown: go to the top and refresh, or on to the next unread. */
  reselect?(): unknown;
  /** A single tap on the tab while it is shown. */
  scrollToTop?(): void;
  /** Somebody led the user to something on this page. */
  openRequest?(request: MainTabRequest): void;
}

export interface TabPageProps {
  /** Whether this is the tab on screen. The effects of the others are undone. */
  active: boolean;
  /** The height at the foot that the page's content must keep clear, as a CSS length. */
  bottomSpace: string;
  /** Turns the shell black around a full-screen video. It stays so until it is taken back. */
  setImmersive: (immersive: boolean) => void;
  /** Give the actions with `useImperativeHandle`. */
  ref: Ref<TabActions>;
}

export type TabPage = (props: TabPageProps) => ReactNode;
