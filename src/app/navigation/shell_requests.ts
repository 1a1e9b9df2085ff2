import { observable, observableRef } from 'mobx';
import { backToFirst } from '@/ui_kit/navigation';

export type MainTab = 'home' | 'groups' | 'community' | 'messages' | 'me';

/** Which of the five tabs to show, and what to open there. */
export interface MainTabRequest {
  tab: MainTab;
  openShortVideos?: boolean;
  browseProviders?: boolean;
  /** Only the providers of this game. */
  gameId?: string;
}

/** What others ask of the main shell. A newer request takes the place of an older one. */
export const shellRequests = observable<{ tab: MainTabRequest | undefined }>(
  { tab: undefined },
  { tab: observableRef },
);

function request(request: MainTabRequest) {
  shellRequests.tab = request;
  backToFirst();
}

/** Closes whatever lies over the tabs and shows one of them, the community's short videos if asked. */
export const requestMainTab = (tab: MainTab, openShortVideos = false) => request({ tab, openShortVideos });

/** Leads to the list of providers on the home tab. */
export const requestBrowseProviders = (gameId?: string) =>
  request({ tab: 'home', browseProviders: true, gameId });
