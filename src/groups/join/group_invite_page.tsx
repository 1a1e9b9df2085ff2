import { observer } from 'mobx-react-lite';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import { MutualFriendPicker } from './friend_picker';
import { GroupInviteScreen } from './group_invite_screen';

interface GroupInviteParams {
  groupId: string;
  /** The known members, as chat user ids. */
  memberIds: string[];
}

/** Closes with whether anyone was invited. */
export const GroupInvitePage: PageView<GroupInviteParams, boolean> = observer(
  ({ groupId, memberIds, close }) => {
    const screen = useScreen((scope) => new GroupInviteScreen(scope, groupId, memberIds, close));
    return (
      <PageFrame title="邀请成员" actionLabel={screen.submitLabel} onAction={screen.submit}>
        <MutualFriendPicker
          choice={screen.choice}
          emptyHint="互相关注的好友才会出现在这里"
          isMember={screen.isMember}
          statusOf={screen.statusOf}
          onTap={screen.toggle}
        />
      </PageFrame>
    );
  },
);
