import { observable } from 'mobx';
import { isSessionChange, SessionScope } from '@/core/session/session_scope';
import { fetchGroupDetail } from './group_api';
import type { GroupInfo } from './group_records';

const details = observable.map<string, GroupInfo>({}, { deep: false });
const scope = new SessionScope(() => details.clear());

/** Returns the last loaded backend record, by chat group id. */
export const findGroupDetail = (groupId: string): GroupInfo | undefined => details.get(groupId);

/** Always reloads. Returns undefined for a group that the backend does not know. */
export async function loadGroupDetail(groupId: string): Promise<GroupInfo | undefined> {
  const id = groupId.trim();
  if (!id) return undefined;
  try {
    return await scope.reload(
      id,
      () => fetchGroupDetail(id),
      (detail) => {
        if (detail) details.set(id, detail);
        else details.delete(id);
      },
    );
  } catch (error) {
    if (isSessionChange(error)) return undefined;
    throw error;
  }
}

/** After a change that the backend has accepted. */
export function changeGroupDetail(groupId: string, news: Partial<GroupInfo>) {
  const known = details.get(groupId);
  if (known) details.set(groupId, { ...known, ...news });
}

/** Returns the full text. The chat service truncates long ones. */
export async function loadWholeText(
  groupId: string,
  name: 'notification' | 'introduction',
  shown: string,
): Promise<string> {
  const detail = shown.endsWith('…') ? await loadGroupDetail(groupId) : undefined;
  return detail?.[name] || shown;
}
