import { observable } from 'mobx';
import { onSessionCleared } from '@/core/session/session_events';

/** The game whose moments the feed shows, '' for all. The drawer sets it. */
export const communityGameFilter = observable({ gameId: '' });

onSessionCleared(() => {
  communityGameFilter.gameId = '';
});
