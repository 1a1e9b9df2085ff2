/*
 * Turns applications and log entries into the records that clients receive. applicationRecord
 * includes the adviser's contact data, undefined until one is assigned, and takes its directions
 * from intentRecords, which adds game and zone names. logRecord renames the fields of one entry
 * and writes its time as an ISO string in UTC.
 */
import { gamesIn, zoneNamesOf } from '../../games/games';
import type { World } from '../../world';
import type { Application, LogEntry } from './application';

/** An application as the applicant sees it. */
export const applicationRecord = (world: World, application: Application) => ({
  id: application.id,
  applicationNo: application.applicationNo,
  status: application.status,
  version: application.version,
  hrPublicUserId: application.adviser?.username,
  hrNickname: application.adviser?.nickname,
  hrImUserId: application.adviser?.imUserId,
  hrAvatar: application.adviser?.avatar,
  rejectReason: application.rejectReason,
  submittedTime: application.submittedAt,
  intents: intentRecords(world, application),
});

/** The directions, for both sides. */
export const intentRecords = (world: World, { intents }: Application) =>
  intents.map((intent) => {
    // The game must still exist, or reading its name below throws. checkWish made sure of it when
    // the application was submitted.
    const game = gamesIn(world).find(({ id }) => id === intent.gameId)!;
    return {
      ...intent,
      gameName: game.gameName,
      gameIconUrl: game.iconUrl,
      zoneNames: zoneNamesOf(game, intent.zoneIds),
    };
  });

/** The log, for both sides. */
export const logRecord = ({ id, action, from, to, by, text, at }: LogEntry) => ({
  id,
  actionType: action,
  fromStatus: from,
  toStatus: to,
  operatorType: by,
  content: text,
  createTime: new Date(at).toISOString(),
});
