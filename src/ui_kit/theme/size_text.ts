const UNITS = ['B', 'KB', 'MB', 'GB'];

function scaled(bytes: number): [value: number, unit: string] {
  let value = bytes;
  let index = 0;
  for (; value >= 1024 && index < 3; index++) value /= 1024;
  return [value, UNITS[index]!];
}

const rounded = (value: number) => value.toFixed(value < 100 ? 1 : 0);

/** "1.5 MB": the size of a file wherever it is shown. */
export function formatFileSize(bytes: number): string {
  const [value, unit] = scaled(Math.max(0, bytes));
  return `${unit === 'B' ? value : rounded(value)} ${unit}`;
}

/** "1.5MB": the size in the refusal of a file that is too large. */
export function formatByteSize(bytes: number): string {
  if (bytes < 1) return '0B';
  const [value, unit] = scaled(bytes);
  return rounded(value) + unit;
}
