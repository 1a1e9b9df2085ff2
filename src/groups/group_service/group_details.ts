import { observable } from 'mobx';
import { isSessionChange, SessionScope } from '@/core/session/session_scope';
import { fetchGroupDetail } from './group_api';
import type { GroupInfo } from './group_records';

const details = observable.map<string, GroupInfo>({}, { deep: false });
const scope = new SessionScope(() => details.clear());

/** What the backend said last of a group, by the group's id in the chat. */
export const findGroupDetail = (groupId: string): GroupInfo | undefined => details.get(groupId);

/** Asks again, also when it is known. Nothing for a group that the backend does not know. */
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

/** A text of a group, of which the chat shows only the beginning when it is long. */
export async function loadWholeText(
  groupId: string,
  name: 'notification' | 'introduction',
  shown: string,
): Promise<string> {
  const detail = shown.endsWith('…') ? await loadGroupDetail(groupId) : undefined;
  return detail?.[name] || shown;
}
