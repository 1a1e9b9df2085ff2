const UNITS = ['B', 'KB', 'MB', 'GB'];

function scaled(bytes: number): [value: number, unit: string] {
  let value = bytes;
  let index = 0;
  for (; value >= 1024 && index < 3; index++) value /= 1024;
  return [value, UNITS[index]!];
}

const rounded = (value: number) => value.toFixed(value < 100 ? 1 : 0);

/** A file size such as "1.5 MB". */
export function formatFileSize(bytes: number): string {
  const [value, unit] = scaled(Math.max(0, bytes));
  return `${unit === 'B' ? value : rounded(value)} ${unit}`;
}

/** A file size without a space, such as "1.5MB", for error messages. */
export function formatByteSize(bytes: number): string {
  if (bytes < 1) return '0B';
  const [value, unit] = scaled(bytes);
  return rounded(value) + unit;
}
