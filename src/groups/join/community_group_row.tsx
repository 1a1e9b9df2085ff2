import { EmptyStateView } from '@/ui_kit/basics/empty_state';
import { Tappable } from '@/ui_kit/basics/tappable';
import { ChipSelector } from '@/ui_kit/chips/chip_selector';
import GroupsIcon from '~icons/ic/outline-groups';
import ChevronIcon from '~icons/ic/round-chevron-right';
import PeopleIcon from '~icons/ic/round-group';
import { GroupAvatar } from '../group_marks';
import type { CommunityGroup, CommunityGroupGame } from '../group_service/group_records';

const CommunityGroupTags = ({ group: { gameName, memberCount } }: { group: CommunityGroup }) => (
  <span className="flex min-w-0 items-center gap-8 text-12 text-secondary empty:hidden">
    {gameName && (
      <span className="truncate rounded-full bg-accent-tint px-8 py-1 text-11 font-bold text-accent">
        {gameName}
      </span>
    )}
    {memberCount !== undefined && (
      <span className="flex shrink-0 items-center gap-4 tabular-nums">
        <PeopleIcon className="size-14" />
        {memberCount} 人
      </span>
    )}
  </span>
);

interface CommunityGroupRowProps {
  group: CommunityGroup;
  onTap: () => void;
}

/** A public group in a list. */
export const CommunityGroupRow = ({ group, onTap }: CommunityGroupRowProps) => (
  <Tappable
    onTap={onTap}
    press="tint"
    className="flex min-h-76 w-full items-center gap-12 rounded-16 bg-surface px-14 py-12 text-start"
  >
    <GroupAvatar id={group.imGroupId} url={group.faceUrl ?? group.gameIconUrl} size={48} />
    <span className="flex min-w-0 flex-1 flex-col gap-4">
      <span className="truncate text-15 font-extrabold">{group.groupName || '群聊'}</span>
      <CommunityGroupTags group={group} />
      {group.introduction && <span className="truncate text-12 text-secondary">{group.introduction}</span>}
    </span>
    <ChevronIcon className="size-20 shrink-0 text-tertiary rtl:-scale-x-100" />
  </Tappable>
);

export const NoCommunityGroups = ({ compact }: { compact?: boolean }) => (
  <EmptyStateView
    compact={compact}
    icon={GroupsIcon}
    title="暂无社区群聊"
    description="建群时打开「公开到社区群聊」，就会展示在这里"
  />
);

interface GameFilterBarProps {
  games: readonly CommunityGroupGame[];
  /** "" for all. */
  selected: string;
  onSelected: (gameId: string) => void;
}

/** Filters the public groups by game. */
export const GameFilterBar = ({ games, selected, onSelected }: GameFilterBarProps) => (
  <ChipSelector
    className="px-16"
    compact
    options={[
      { value: '', label: '全部' },
      ...games.map(({ gameId, gameName, groupCount }) => ({
        value: gameId,
        label: gameName,
        detail: `${groupCount}`,
      })),
    ]}
    selected={selected}
    onSelected={onSelected}
  />
);
