import { observer } from 'mobx-react-lite';
import { LoadingIndicator } from '@/ui_kit/basics/loading_indicator';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { Tappable } from '@/ui_kit/basics/tappable';
import { SearchField } from '@/ui_kit/inputs/search_field';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import WarningIcon from '~icons/ic/round-warning-amber';
import { GroupAvatar } from '../group_marks';
import type { GroupListItem } from '../group_service/group_records';
import { EnterGroupButton } from './enter_group_button';
import { FindGroupScreen } from './find_group_screen';

export const FindGroupPage: PageView<{ groupNo?: string }> = observer(({ groupNo = '' }) => {
  const screen = useScreen((scope) => new FindGroupScreen(scope, groupNo));
  const { found, message, isSearching } = screen;
  return (
    <PageFrame title="查找群聊" className="scroll-y">
      <div className="flex flex-col gap-12 px-16 pt-8 pb-24">
        <div className="flex items-center gap-10">
          <div className="min-w-0 flex-1">
            <SearchField
              value={screen.groupNo}
              onChange={screen.type}
              onSubmit={screen.search}
              placeholder="输入群号"
              autoFocus={!groupNo}
            />
          </div>
          <Tappable
            label="查找"
            disabled={isSearching}
            onTap={screen.search}
            press="shrink"
            className="flex min-h-44 min-w-72 items-center justify-center rounded-14 bg-accent px-14 text-13 font-extrabold text-on-accent"
          >
            {isSearching ? <LoadingIndicator className="text-white" dotSize={4} /> : '查找'}
          </Tappable>
        </div>
        {message && (
          <p role="alert" className="flex items-center gap-8 rounded-12 bg-warning/12 px-14 py-12 text-13">
            <WarningIcon className="size-18 shrink-0 text-warning" />
            {message}
          </p>
        )}
        {found && <FoundGroupCard screen={screen} group={found} />}
      </div>
    </PageFrame>
  );
});

const FoundGroupCard = ({ screen, group }: { screen: FindGroupScreen; group: GroupListItem }) => (
  <section className="flex flex-col gap-14 rounded-16 bg-surface p-14">
    <div className="flex items-center gap-12">
      <GroupAvatar id={group.imGroupId} url={group.faceUrl} size={52} />
      <div className="min-w-0 flex-1">
        <h2 className="line-clamp-2 text-15 font-extrabold wrap-anywhere">{group.groupName || '群聊'}</h2>
        <p className="mt-2 text-12 text-secondary tabular-nums">群号 {group.groupNo}</p>
      </div>
    </div>
    {group.introduction && (
      <p className="line-clamp-8 text-13 leading-[1.5] whitespace-pre-line text-secondary wrap-anywhere">
        {group.introduction}
      </p>
    )}
    <EnterGroupButton scope={screen.scope} group={group} />
  </section>
);
