/** Keeps a value in a range; the lower end wins when the range is empty. */
export const within = (value: number, low: number, high: number) => Math.max(low, Math.min(value, high));
