import { ApiError, requireJsonObject } from '@/core/network';
import { isJsonObject, type JsonObject, readInt, textOf, textsIn } from '@/core/values/readers';
import { requireText } from '@/people/user_profile';

/** The backend's record of a group. Name, members and roles come from the chat service. */
export interface GroupInfo {
  /** The public number for finding the group. */
  groupNo: string;
  /** The group's id in the chat. */
  imGroupId: string;
  /** The full texts. The chat service truncates them. */
  introduction: string;
  notification: string;
  /** Undefined if the group cannot be joined by link. */
  inviteUrl?: string;
}

/** A group that was found or just created. */
export interface GroupListItem {
  groupNo: string;
  imGroupId: string;
  groupName: string;
  introduction: string;
  faceUrl?: string;
}

/** A group of the public list. */
export interface CommunityGroup extends GroupListItem {
  gameName: string;
  gameIconUrl?: string;
  memberCount?: number;
}

/** A game that has public groups. */
export interface CommunityGroupGame {
  gameId: string;
  gameName: string;
  iconUrl?: string;
  groupCount: number;
}

/** A text as stored by the backend, and its truncated form for the chat. */
interface SavedGroupText {
  text: string;
  imSummary: string;
}

const WRONG_GROUP = '群资料格式异常';
const WRONG_GAMES = '社区群聊游戏格式异常';

export function readGroupInfo(data: unknown): GroupInfo | undefined {
  if (data == null) return undefined;
  const json = requireJsonObject(data, WRONG_GROUP);
  return {
    ...readGroupIds(json),
    ...textsIn(json, 'introduction', 'notification'),
    inviteUrl: textOf(json.inviteUrl) || undefined,
  };
}

export function readGroupListItem(data: unknown): GroupListItem {
  const json = requireJsonObject(data, WRONG_GROUP);
  return {
    ...readGroupIds(json),
    ...textsIn(json, 'groupName', 'introduction'),
    faceUrl: textOf(json.faceUrl) || undefined,
  };
}

export const readCommunityGroup = (json: JsonObject): CommunityGroup => ({
  ...readGroupListItem(json),
  gameName: textOf(json.gameName),
  gameIconUrl: textOf(json.gameIconUrl) || undefined,
  memberCount: readInt(json.memberCount, undefined),
});

export function readCommunityGroupGames(data: unknown): CommunityGroupGame[] {
  if (!Array.isArray(data) || !data.every(isJsonObject)) throw new ApiError(WRONG_GAMES);
  return data.map((json) => ({
    gameId: requireText(json, 'gameId'),
    gameName: textOf(json.gameName),
    iconUrl: textOf(json.iconUrl) || undefined,
    groupCount: readInt(json.groupCount, 0),
  }));
}

export const readSavedGroupText = (data: unknown): SavedGroupText =>
  textsIn(requireJsonObject(data, WRONG_GROUP), 'text', 'imSummary');

const readGroupIds = (json: JsonObject) => ({
  groupNo: requireText(json, 'groupNo'),
  imGroupId: requireText(json, 'imGroupId'),
});
