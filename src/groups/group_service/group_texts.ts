/**
 * The backend has the full text of a group, the chat service a truncated one with "…". If they do not match,
 * the one in the chat is newer.
 */
export function reconcileGroupText(full = '', summary = ''): string {
  const [whole, shown] = [full.trim(), summary.trim()];
  return whole && shown && whole.startsWith(shown.replace(/…$/, '')) ? whole : shown;
}
