import type { ComponentType } from 'react';
import OutlinedGroupsIcon from '~icons/ic/outline-groups';
import OutlinedHomeIcon from '~icons/ic/outline-home';
import OutlinedPersonIcon from '~icons/ic/outline-person';
import ExploreIcon from '~icons/ic/round-explore';
import GroupsIcon from '~icons/ic/round-groups';
import HomeIcon from '~icons/ic/round-home';
import PersonIcon from '~icons/ic/round-person';
import type { MainTab } from '../navigation/shell_requests';
import type { TabPage } from '../navigation/tab_page';
import { MessagesIcon } from './messages_icon';

type Icon = ComponentType<{ className?: string }>;

export interface TabEntry {
  name: MainTab;
  label: string;
  icon: Icon;
  selectedIcon: Icon;
  load: () => Promise<TabPage>;
}

/** The tabs from left to right. */
export const TABS: readonly TabEntry[] = [
  {
    name: 'home',
    label: '首页',
    icon: OutlinedHomeIcon,
    selectedIcon: HomeIcon,
    load: () => import('@/home/home_page').then((m) => m.HomePage),
  },
  {
    name: 'groups',
    label: '社群',
    icon: OutlinedGroupsIcon,
    selectedIcon: GroupsIcon,
    load: () => import('@/home/groups_tab/groups_tab_page').then((m) => m.GroupsTabPage),
  },
  {
    name: 'community',
    label: '社区',
    icon: ExploreIcon,
    selectedIcon: ExploreIcon,
    load: () => import('@/community/feed/community_tab_page').then((m) => m.CommunityTabPage),
  },
  {
    name: 'messages',
    label: '消息',
    icon: MessagesIcon,
    selectedIcon: MessagesIcon,
    load: () => import('@/home/messages_tab').then((m) => m.MessagesTab),
  },
  {
    name: 'me',
    label: '我的',
    icon: OutlinedPersonIcon,
    selectedIcon: PersonIcon,
    load: () => import('@/profile/me/me_page').then((m) => m.MePage),
  },
];
