import { worldPart } from '../world';

export interface Update {
  latestVersion: string;
  latestBuild: number;
  forceUpdate: boolean;
  changelogHtml: string;
}

/** The latest release. Undefined if there is no update. */
export const updateIn = worldPart((): { latest?: Update } => ({}));
