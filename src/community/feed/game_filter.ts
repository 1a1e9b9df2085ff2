import { observable } from 'mobx';
import { onSessionCleared } from '@/core/session/session_events';

/** The game that the feed is filtered by, or '' for all. The drawer sets it. */
export const communityGameFilter = observable({ gameId: '' });

onSessionCleared(() => {
  communityGameFilter.gameId = '';
});
