import { featureSwitches } from '@/core/config/feature_switches';

const searchKinds = ['providers', 'users', 'groups', 'messages', 'community'] as const;
export type SearchKind = (typeof searchKinds)[number];
export type SearchScope = SearchKind | 'all';

interface ScopeWords {
  title: string;
  hint: string;
  /** The heading above the results of this kind. */
  label: string;
}

export const scopeWords: Record<SearchScope, ScopeWords> = {
  all: { title: '搜索', hint: '找大神、群聊，或输入用户 ID、群号', label: '综合' },
  providers: { title: '搜索大神', hint: '大神昵称、编号或用户 ID', label: '大神' },
  users: { title: '搜索用户', hint: '输入对方的用户 ID', label: '用户' },
  groups: { title: '搜索群聊', hint: '群名、群成员昵称或群号', label: '群聊' },
  messages: { title: '搜索聊天记录', hint: '输入关键词，搜索聊天记录', label: '聊天记录' },
  community: { title: '搜索社区', hint: '输入用户 ID，看看 TA 发的动态', label: '社区内容' },
};

export const searchHint = (scope: SearchScope) =>
  scope === 'all' && featureSwitches.messageSearchEnabled
    ? '找大神、群聊、聊天记录，或输入用户 ID'
    : scopeWords[scope].hint;

/** The platform can switch off the message search. */
export const kindsIn = (scope: SearchScope): SearchKind[] =>
  searchKinds.filter(
    (kind) =>
      (scope === 'all' || scope === kind) && (kind !== 'messages' || featureSwitches.messageSearchEnabled),
  );
