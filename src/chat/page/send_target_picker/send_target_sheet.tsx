import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import type { ChatConversation } from '@/chat_service/conversations/conversation';
import type { SendTargetQuestion } from '@/chat_service/open_chat';
import { ServiceTagRow } from '@/games/service_marks';
import { serviceTags } from '@/people/service_tags';
import { EmptyStateView } from '@/ui_kit/basics/empty_state';
import { SegmentedTabs } from '@/ui_kit/chips/segmented_tabs';
import { SearchField } from '@/ui_kit/inputs/search_field';
import { ContactRow } from '@/ui_kit/lists/contact_row';
import { PullToRefreshList } from '@/ui_kit/lists/pull_to_refresh_list';
import type { PageView } from '@/ui_kit/navigation';
import { SheetFrame } from '@/ui_kit/overlays/sheet_frame';
import { useScreen } from '@/ui_kit/screen_model';
import ChatIcon from '~icons/ic/outline-chat-bubble-outline';
import SearchIcon from '~icons/ic/round-search';
import SendIcon from '~icons/ic/round-send';
import { SendTargetScreen, type SendTargetTab } from './send_target_screen';

const tabs: Record<SendTargetTab, { label: string; hint: string; empty: string }> = {
  recent: { label: '最近会话', hint: '搜索会话', empty: '暂无会话' },
  mutual: { label: '互关', hint: '搜索互关的人', empty: '还没有互关的人' },
  groups: { label: '群聊', hint: '搜索群聊（含未加载的群）', empty: '暂无群聊' },
};

const items = (Object.keys(tabs) as SendTargetTab[]).map((value) => ({ value, label: tabs[value].label }));

export const SendTargetSheet: PageView<SendTargetQuestion, ChatConversation> = observer(
  ({ title, excludedConversationId, close }) => {
    const screen = useScreen((scope) => new SendTargetScreen(scope, excludedConversationId));
    const { tab, words } = screen;
    return (
      <SheetFrame title={title} scrollable={false}>
        <div className="flex h-[74dvh] min-h-0 flex-col gap-10">
          <SegmentedTabs items={items} selectedValue={tab} onSelected={screen.selectTab} />
          <SearchField value={words} onChange={screen.search} placeholder={tabs[tab].hint} />
          <div className="-mx-18 -mb-16 min-h-0 grow">
            <PullToRefreshList
              key={tab}
              rows={screen.rows}
              holdsPlace={words}
              onRefresh={screen.refresh}
              onNearEnd={screen.loadMore}
              isLoading={screen.isLoading}
              failure={screen.failure}
              row={(target) => <TargetRow target={target} screen={screen} onTap={() => close(target)} />}
              empty={
                words.trim() ? (
                  <EmptyStateView compact icon={SearchIcon} title="没有找到相关对象" />
                ) : (
                  <EmptyStateView compact icon={ChatIcon} title={tabs[tab].empty} />
                )
              }
              className="px-6 pb-16"
            />
          </div>
        </div>
      </SheetFrame>
    );
  },
);

interface TargetRowProps {
  target: ChatConversation;
  screen: SendTargetScreen;
  onTap: () => void;
}

const TargetRow = observer(({ target, screen, onTap }: TargetRowProps) => {
  const { id, type, targetId, name, avatar } = target;
  const { people } = screen;
  useEffect(() => (type === 'c2c' ? people.show(targetId) : undefined), [people, type, targetId]);
  return (
    <ContactRow
      id={id}
      name={name}
      avatarUrl={avatar}
      isGroup={type === 'group'}
      subtitle={screen.membersNamedIn(target)}
      marks={<ServiceTagRow compact showMark serviceTypes={serviceTags.servicesOf(targetId)} />}
      trailing={<SendIcon className="size-18 text-tertiary rtl:-scale-x-100" />}
      onTap={onTap}
    />
  );
});
