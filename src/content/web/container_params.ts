/** What the in-app browser is opened with. */
export interface WebContainerParams {
  url: string;
  title?: string;
  /** The platform offers the page as a program of its own. */
  miniProgram?: MiniProgramInfo;
}

export interface MiniProgramInfo {
  icon: string;
  description: string;
  /** It was given rights of the account, so it may go to safe addresses only and has no way out of the app. */
  restricted: boolean;
  /** The entry that gives a new address for each launch. */
  launchId?: string;
}
