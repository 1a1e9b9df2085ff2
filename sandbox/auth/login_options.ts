import { worldPart } from '../world';

export interface LoginOptions {
  captchaEnabled: boolean;
  registrationAllowed: boolean;
}

/** The options of the login page. Tests change them. */
export const loginOptionsIn = worldPart(
  (): LoginOptions => ({ captchaEnabled: true, registrationAllowed: true }),
);
