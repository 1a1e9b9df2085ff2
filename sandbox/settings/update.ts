import { worldPart } from '../world';

export interface Update {
  latestVersion: string;
  latestBuild: number;
  forceUpdate: boolean;
  changelogHtml: string;
}

/** The newest version in the stores. Without one everybody is up to date. */
export const updateIn = worldPart((): { latest?: Update } => ({}));
