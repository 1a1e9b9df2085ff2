export interface WebContainerParams {
  url: string;
  title?: string;
  /** Set if the page is opened as a mini program. */
  miniProgram?: MiniProgramInfo;
}

export interface MiniProgramInfo {
  icon: string;
  description: string;
  /**
   * The program has access to the account. It may open only secure addresses, and its pages cannot be opened
   * outside the app.
   */
  restricted: boolean;
  /** The id for requesting a new launch URL. */
  launchId?: string;
}
