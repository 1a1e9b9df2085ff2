import { observer } from 'mobx-react-lite';
import { pages } from '@/app/navigation/pages';
import type { GroupSelfInfo } from '@/chat_service/groups/group_reads';
import { AwaitedView } from '@/ui_kit/basics/awaited_view';
import { SectionCard, SettingsRow, SwitchRow } from '@/ui_kit/basics/detail_rows';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { type PageView, push } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import NoticeIcon from '~icons/ic/outline-campaign';
import IntroductionIcon from '~icons/ic/outline-description';
import NameIcon from '~icons/ic/outline-drive-file-rename-outline';
import PeopleIcon from '~icons/ic/outline-group';
import InviteIcon from '~icons/ic/outline-group-add';
import ApplicationIcon from '~icons/ic/outline-how-to-reg';
import PictureIcon from '~icons/ic/outline-image';
import JoinIcon from '~icons/ic/outline-login';
import MuteIcon from '~icons/ic/outline-mic-off';
import InvitationIcon from '~icons/ic/outline-person-add';
import { GroupAvatar } from '../group_marks';
import { canInvite, isOrderGroup, isOwner, leadsGroup } from '../group_service/group_rights';
import { editGroupIntro, editGroupNotice } from '../profile/edit_group_texts';
import { admissionLabel, GroupSettingsScreen } from './group_settings_screen';

export const GroupSettingsPage: PageView<{ groupId: string }> = observer(({ groupId, close }) => {
  const screen = useScreen((scope) => new GroupSettingsScreen(scope, groupId, close));
  const { info } = screen.group;
  return (
    <PageFrame title="群管理" className="scroll-y">
      {info && leadsGroup(info) ? (
        <div className="flex flex-col gap-12 px-16 pt-8 pb-[calc(env(safe-area-inset-bottom,0px)+24px)]">
          <AppearanceRows screen={screen} info={info} />
          <PeopleRows screen={screen} info={info} />
          {!isOrderGroup(info) && <AdmissionRows screen={screen} info={info} />}
          {isOwner(info) && (
            <p className="px-15 text-12 text-secondary">转让群主：在成员管理里点选成员即可转让</p>
          )}
        </div>
      ) : (
        <AwaitedView loadingText="加载群设置" failure={screen.group.failure} onRetry={screen.group.reload} />
      )}
    </PageFrame>
  );
});

interface RowsProps {
  screen: GroupSettingsScreen;
  info: GroupSelfInfo;
}

const AppearanceRows = observer(({ screen, info }: RowsProps) => {
  const { picture, group } = screen;
  const { notice, introduction } = group;
  const avatar = (
    <span className="flex items-center gap-8">
      {picture.progressText && `上传中 ${picture.progressText}`}
      <GroupAvatar id={info.groupId} url={info.faceUrl} size={30} />
    </span>
  );
  return (
    <SectionCard>
      <SettingsRow
        icon={PictureIcon}
        label="群头像"
        value={avatar}
        onTap={() => void screen.changePicture(info)}
      />
      <SettingsRow icon={NameIcon} label="群名称" value={info.name} onTap={() => void screen.rename(info)} />
      <SettingsRow
        icon={NoticeIcon}
        label="群公告"
        value={notice ? '已设置' : '未设置'}
        onTap={() => void editGroupNotice(screen.scope, info)}
      />
      <SettingsRow
        icon={IntroductionIcon}
        label="群简介"
        value={introduction ? '已设置' : '未设置'}
        onTap={() => void editGroupIntro(screen.scope, info)}
      />
    </SectionCard>
  );
});

const PeopleRows = observer(({ screen, info }: RowsProps) => {
  const { groupId } = info;
  const hasRanks = !isOrderGroup(info);
  return (
    <SectionCard>
      {canInvite(info) && (
        <SettingsRow
          icon={InviteIcon}
          label="邀请好友"
          onTap={() => push(pages.groupInvite, { groupId, memberIds: [] })}
        />
      )}
      <SettingsRow
        icon={PeopleIcon}
        label={hasRanks ? '成员管理（禁言 / 管理员 / 移出）' : '群成员'}
        onTap={() => push(pages.groupMembers, { groupId })}
      />
      {hasRanks && (
        <SwitchRow
          icon={MuteIcon}
          label="全员禁言"
          value={info.allMuted}
          busy={screen.isMuting}
          onTap={() => void screen.toggleMuteAll(info)}
        />
      )}
    </SectionCard>
  );
});

const AdmissionRows = observer(({ screen, info }: RowsProps) => {
  const { openApplications, id: groupId } = screen.group;
  return (
    <SectionCard>
      <SettingsRow
        icon={JoinIcon}
        label="加群方式"
        value={admissionLabel('addOption', info.addOption)}
        onTap={() => void screen.chooseAdmission(info, 'addOption')}
      />
      <SettingsRow
        icon={InvitationIcon}
        label="邀请方式"
        value={admissionLabel('approveOption', info.approveOption)}
        onTap={() => void screen.chooseAdmission(info, 'approveOption')}
      />
      <SettingsRow
        icon={ApplicationIcon}
        label="入群申请"
        value={openApplications > 0 && `${openApplications} 条待处理`}
        highlighted
        onTap={() => push(pages.groupApplications, { groupId })}
      />
    </SectionCard>
  );
});
