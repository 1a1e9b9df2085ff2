import type { ReactNode, Ref } from 'react';
import type { MainTabRequest } from './shell_requests';

/** The actions that the main shell calls on a tab page. */
export interface TabActions {
  /** Called on a double tap on the selected tab: refreshes the page, or jumps to the next unread chat. */
  reselect?(): unknown;
  /** Called on a single tap on the selected tab. Only 社区 uses it; the other lists keep their place. */
  scrollToTop?(): void;
  /** Called when another page requests something on this tab. */
  openRequest?(request: MainTabRequest): void;
}

export interface TabPageProps {
  /** True if the tab is selected. The effects of hidden tabs are cleaned up. */
  active: boolean;
  /** The height to keep free at the bottom, as a CSS length. */
  bottomSpace: string;
  /** Turns the tab bar black for a full-screen video, until called with false. */
  setImmersive: (immersive: boolean) => void;
  /** Set the actions with `useImperativeHandle`. */
  ref: Ref<TabActions>;
}

export type TabPage = (props: TabPageProps) => ReactNode;
