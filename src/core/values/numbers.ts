/** Keeps a value in a range; the lower end wins when the range is empty. */
export const within = (value: number, low: number, high: number) => Math.max(low, Math.min(value, high));

/** 33.50%, and 60% for a whole one. */
export const percentText = (percent: number): string =>
  `${Number.isInteger(percent) ? percent : percent.toFixed(2)}%`;
