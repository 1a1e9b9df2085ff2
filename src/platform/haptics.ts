const MILLISECONDS = { light: 10, medium: 20, notice: 200 };

/** A short tick under the finger, or a longer one that is felt in a pocket. Devices without a motor, and iOS browsers, stay still. */
export function vibrate(strength: keyof typeof MILLISECONDS) {
  globalThis.navigator?.vibrate?.(MILLISECONDS[strength]);
}
