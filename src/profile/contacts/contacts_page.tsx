import { observer } from 'mobx-react-lite';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { SegmentedTabs } from '@/ui_kit/chips/segmented_tabs';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import { findUserById } from './contact_actions';
import { ContactsScreen, type ContactTab } from './contacts_screen';
import { GroupsList } from './groups_list';
import { PeopleList } from './people_list';

const tabs: { value: ContactTab; label: string }[] = [
  { value: 'mutual', label: '互关' },
  { value: 'close', label: '密友' },
  { value: 'groups', label: '群聊' },
  { value: 'blocked', label: '黑名单' },
];

export const ContactsPage: PageView = observer(() => {
  const screen = useScreen((scope) => new ContactsScreen(scope));
  const { tab } = screen;
  return (
    <PageFrame
      title="联系人"
      className="flex flex-col"
      actionLabel="查找用户"
      onAction={() => findUserById(screen.scope)}
    >
      <div className="relative z-1 px-16 pt-8 pb-5">
        <SegmentedTabs items={tabs} selectedValue={tab} onSelected={screen.select} />
      </div>
      <div className="min-h-0 grow">
        {tab === 'groups' ? <GroupsList screen={screen} /> : <PeopleList key={tab} screen={screen} />}
      </div>
    </PageFrame>
  );
});
