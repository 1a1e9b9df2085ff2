import { onSessionCleared } from '@/core/session/session_events';
import type { MainTab } from '../navigation/shell_requests';
import { TABS } from './tabs';

const KEY = 'kelvaro.main_tab';

/** Node has none. */
const storage = globalThis.sessionStorage as Storage | undefined;

// Who signs in next begins at home.
onSessionCleared(() => storage?.removeItem(KEY));

export const keepTab = (tab: MainTab) => storage?.setItem(KEY, tab);

/** The tab that was open before the browser loaded the page anew. */
export const keptTab = (): MainTab => TABS.find(({ name }) => name === storage?.getItem(KEY))?.name ?? 'home';
