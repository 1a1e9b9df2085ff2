/** Limits a value to a range. The lower end wins if the range is empty. */
export const within = (value: number, low: number, high: number) => Math.max(low, Math.min(value, high));

/** 33.50%, or 60% for an integer. */
export const percentText = (percent: number): string =>
  `${Number.isInteger(percent) ? percent : percent.toFixed(2)}%`;
