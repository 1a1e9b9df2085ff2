/** The first name that says more than the person's id. */
export function pickDisplayName(candidates: readonly string[], fallback: string, ids: readonly string[]) {
  const known = new Set(['', ...ids.map((id) => id.trim())]);
  return candidates.map((name) => name.trim()).find((name) => !known.has(name)) ?? fallback;
}
