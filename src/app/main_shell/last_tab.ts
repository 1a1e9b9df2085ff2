import type { MainTab } from '../navigation/shell_requests';
import { TABS } from './tabs';

const KEY = 'kelvaro.main_tab';

/** Undefined in tests, which run in Node. */
const storage = globalThis.sessionStorage as Storage | undefined;

export const storeTab = (tab: MainTab) => storage?.setItem(KEY, tab);

/** The tab that was open before a reload. Cleared by a change of account. */
export const storedTab = (): MainTab =>
  TABS.find(({ name }) => name === storage?.getItem(KEY))?.name ?? 'home';
