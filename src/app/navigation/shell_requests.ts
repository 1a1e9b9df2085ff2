import { observable, observableRef } from 'mobx';
import { backToFirst } from '@/ui_kit/navigation';

export type MainTab = 'home' | 'groups' | 'community' | 'messages' | 'me';

/** A request to show one of the tabs and open something there. */
export interface MainTabRequest {
  tab: MainTab;
  openShortVideos?: boolean;
  browseProviders?: boolean;
  /** Shows only the providers of this game. */
  gameId?: string;
}

/** The latest request to the main shell. Replaces any earlier one. */
export const shellRequests = observable<{ tab: MainTabRequest | undefined }>(
  { tab: undefined },
  { tab: observableRef },
);

function request(request: MainTabRequest) {
  shellRequests.tab = request;
  backToFirst();
}

/** Closes all pages above the tabs and selects a tab. Can also open the community's short videos. */
export const requestMainTab = (tab: MainTab, openShortVideos = false) => request({ tab, openShortVideos });

/** Shows the list of providers on the home tab. */
export const requestBrowseProviders = (gameId?: string) =>
  request({ tab: 'home', browseProviders: true, gameId });
