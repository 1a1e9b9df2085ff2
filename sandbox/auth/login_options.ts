import { worldPart } from '../world';

export interface LoginOptions {
  captchaEnabled: boolean;
  registrationAllowed: boolean;
}

/** What the login page offers; tests change it. */
export const loginOptionsIn = worldPart(
  (): LoginOptions => ({ captchaEnabled: true, registrationAllowed: true }),
);
