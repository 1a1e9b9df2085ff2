import { type PagedRows, pageCopy } from '@/core/network';
import { SessionScope } from '@/core/session/session_scope';
import { type JsonObject, textOf } from '@/core/values/readers';
import { gameCatalogue } from '@/games/game_catalogue';
import { youthMode } from '@/youth_mode/youth_mode';
import { fetchFeedPage, fetchNewPostCount, lastOwnChange, momentChanges } from '../community_api';
import { communityUnread } from '../community_unread';
import { type Moment, readMoment, withChanges } from '../records';

const FRESH_FOR = 600_000;

const session = new SessionScope();

const copyOf = (gameId: string) => pageCopy(`community_feed_v1${gameId && `_g${gameId}`}`);

momentChanges.listen(({ id, news, isGone }) => {
  if (!news && !isGone) return;
  const isIt = (row: JsonObject) => textOf(row.id) === id;
  for (const gameId of ['', ...(gameCatalogue.games ?? []).map((game) => game.id)]) {
    const copy = copyOf(gameId);
    if (!copy.read()?.rows.some(isIt)) continue;
    copy.change((rows) =>
      isGone
        ? rows.filter((row) => !isIt(row))
        : rows.map((row) => (isIt(row) ? withChanges(row, news!) : row)),
    );
  }
});

const readPage = ({ rows, total }: PagedRows<JsonObject>): PagedRows<Moment> => ({
  rows: rows.map(readMoment),
  total,
});

/** Youth mode has a feed of its own, so stored pages are not used there. */
const hasCopies = () => !youthMode.status.enabled;

export async function loadFeedPage(pageNum: number, gameId: string): Promise<PagedRows<Moment>> {
  const page = await session.within(fetchFeedPage(pageNum, gameId));
  if (pageNum === 1) {
    if (!gameId) communityUnread.feedSeen();
    if (page.rows.length && hasCopies()) copyOf(gameId).keep(page);
  }
  return readPage(page);
}

/** The stored first page. `isCurrent` checks whether anything was posted since. */
export function storedFeedPage(gameId: string) {
  const kept = hasCopies() ? copyOf(gameId).read() : undefined;
  if (!kept) return undefined;
  const isCurrent = async () => {
    const { savedAt } = kept;
    const isFresh = Math.abs(Date.now() - savedAt) < FRESH_FOR && savedAt > (lastOwnChange.read() ?? 0);
    return isFresh && (await fetchNewPostCount(gameId).catch(() => 1)) < 1;
  };
  return { page: readPage(kept), isCurrent };
}
