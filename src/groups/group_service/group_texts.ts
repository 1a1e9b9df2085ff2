/**
 * The backend has a text of a group whole, the chat its beginning with "…" behind it. Where they do not fit,
 * the chat has the newer one.
 */
export function reconcileGroupText(full = '', summary = ''): string {
  const [whole, shown] = [full.trim(), summary.trim()];
  return whole && shown && whole.startsWith(shown.replace(/…$/, '')) ? whole : shown;
}
