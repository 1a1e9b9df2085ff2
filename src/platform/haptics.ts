const MILLISECONDS = { light: 10, medium: 20 };

/** A short tick under the finger. Devices without a motor, and iOS browsers, stay still. */
export function vibrate(strength: keyof typeof MILLISECONDS) {
  globalThis.navigator?.vibrate?.(MILLISECONDS[strength]);
}
