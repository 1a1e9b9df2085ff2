import type { GroupProfile } from '@/chat_service/groups/group_reads';
import { Tappable } from '@/ui_kit/basics/tappable';
import { copyTextWithToast } from '@/ui_kit/overlays/copy_text';
import type { Icon } from '@/ui_kit/theme/icon';
import CopyIcon from '~icons/ic/outline-content-copy';
import PeopleIcon from '~icons/ic/outline-group';
import MuteIcon from '~icons/ic/outline-mic-off';
import NumberIcon from '~icons/ic/round-tag';
import { GroupAvatar } from '../group_marks';

const CHIP =
  'flex min-h-26 items-center gap-4 rounded-full bg-page-background px-9 text-12 font-semibold text-secondary tabular-nums';

const InfoChip = ({ icon: Drawing, text }: { icon: Icon; text: string }) => (
  <span className={CHIP}>
    <Drawing className="size-13 shrink-0" />
    {text}
  </span>
);

export const copyGroupNumber = (groupNo: string) => copyTextWithToast(groupNo, '群号已复制');

interface GroupHeaderCardProps {
  group: GroupProfile;
  /** "" until loaded. */
  groupNo: string;
  memberCount: number;
}

export const GroupHeaderCard = ({ group, groupNo, memberCount }: GroupHeaderCardProps) => (
  <div className="flex items-center gap-14 rounded-16 bg-surface px-16 py-18">
    <GroupAvatar id={group.groupId} url={group.faceUrl} size={64} />
    <div className="min-w-0 flex-1">
      <p className="line-clamp-4 text-[1.0625rem] leading-[1.3] font-extrabold wrap-anywhere">{group.name}</p>
      <div className="mt-8 flex flex-wrap gap-6">
        {groupNo && (
          <Tappable onTap={() => copyGroupNumber(groupNo)} className={`tap ${CHIP}`}>
            <NumberIcon className="size-13 shrink-0" />
            群号 {groupNo}
            <CopyIcon className="size-12 shrink-0" />
          </Tappable>
        )}
        <InfoChip icon={PeopleIcon} text={`${memberCount} 人`} />
        {group.allMuted && <InfoChip icon={MuteIcon} text="全员禁言" />}
      </div>
    </div>
  </div>
);
