import { readJson } from '@/core/network/json';
import { type JsonObject, knownObject } from '@/core/values/readers';

/** No record of ours is nested like this. Whoever walks through a few thousand levels does not come back. */
const MOST_LEVELS = 32;

/** An object, or a text that decodes to one. */
export function objectIn(value: unknown): JsonObject | undefined {
  if (typeof value !== 'string') return knownObject(value);
  try {
    const decoded = readJson(value);
    return hasLevels(decoded, MOST_LEVELS) ? undefined : knownObject(decoded);
  } catch {
    return undefined;
  }
}

const hasLevels = (value: unknown, count: number): boolean =>
  typeof value === 'object' &&
  value !== null &&
  (count === 0 || Object.values(value).some((inner) => hasLevels(inner, count - 1)));

/** Marks of the chat service count only when they are plainly set; the text "1" is none. */
export const isPlainlyTrue = (value: unknown): boolean =>
  value === true || value === 1 || (typeof value === 'string' && value.trim().toLowerCase() === 'true');

/** Whether a mark is set, however deep it lies. The first one with this name decides. */
export const hasMark = (data: unknown, name: string) =>
  isPlainlyTrue(findValue(data, name.toLowerCase())?.value);

function findValue(data: unknown, name: string): { value: unknown } | undefined {
  if (typeof data !== 'object' || data === null) return undefined;
  for (const [key, value] of Object.entries(data)) {
    const found = key.toLowerCase() === name && !Array.isArray(data) ? { value } : findValue(value, name);
    if (found) return found;
  }
  return undefined;
}
