/*
 * Shows contact rows and grouped settings rows with differing contents, such as a missing avatar,
 * a long name, an empty value and a destructive entry. Most taps only raise a toast, and the group
 * management row opens an option sheet. The follow button and the mute switch keep local state, so
 * they respond to taps: the first changes after a delay with a busy phase, the second at once.
 */
import { useState } from 'react';
import { ServiceTagRow } from '@/games/service_marks';
import { PillButton } from '@/ui_kit/basics/action_buttons';
import { InfoRow, SectionCard, SettingsRow, SwitchRow } from '@/ui_kit/basics/detail_rows';
import { ContactRow } from '@/ui_kit/lists/contact_row';
import { showOptionSheet } from '@/ui_kit/overlays/option_sheet';
import { showToast } from '@/ui_kit/overlays/toasts';
import PeopleIcon from '~icons/ic/outline-group';
import MemberIcon from '~icons/ic/outline-group-add';
import LeaveIcon from '~icons/ic/outline-logout';
import MuteIcon from '~icons/ic/outline-mic-off';
import NameIcon from '~icons/ic/round-drive-file-rename-outline';
import HeartIcon from '~icons/ic/round-favorite-border';
import PlaceIcon from '~icons/ic/round-place';

/**
 * Made absolute once at load, since the page's origin does not change while it is open.
 */
const avatar = new URL('/assets/mock/avatars/user.png', location.href).href;
/**
 * Returns a handler, so a row can be given its text during rendering without the toast appearing
 * then.
 */
const say = (text: string) => () => showToast(text);

/**
 * The promise of the chosen value goes back to the row's tap handler, and nothing here acts on the
 * choice.
 */
const showGroupActions = () =>
  showOptionSheet({
    title: '更多',
    options: [
      { value: 'name', title: '修改群名称', icon: NameIcon },
      { value: 'invite', title: '邀请成员', icon: MemberIcon },
      { value: 'leave', title: '退出群聊', icon: LeaveIcon, destructive: true },
    ],
  });

export default function Rows() {
  // Drives both the label and the look of the first button: while false it reads 回关 and is
  // primary, and once true it reads 互相关注 and loses that emphasis.
  const [follows, setFollows] = useState(false);
  const [busy, setBusy] = useState(false);
  // Imitates a slow request. Busy is set at once, and 900 ms later it is cleared together with the
  // switch of the follow state. The callback uses the value of follows from the render in which
  // the tap happened, so a tap made at false leads to true.
  const change = () => {
    setBusy(true);
    setTimeout(() => {
      setBusy(false);
      setFollows(!follows);
    }, 900);
  };
  // Unlike the follow button it has no busy phase; the switch shows whatever value this holds, so
  // it moves only because the tap inverts it.
  const [isMuted, setMuted] = useState(false);
  // The second and third contacts have no avatar address, one as a person and one as a group, so
  // both fallbacks can be compared. The two section cards separate plain information from rows
  // that react to taps.
  return (
    <div className="flex flex-col gap-16 p-12">
      <div>
        <ContactRow
          id="1"
          name="南枝"
          avatarUrl={avatar}
          isOnline
          highlighted
          presence="iPad在线"
          subtitle="新关注 · 今晚八点之后都可以，周末全天"
          trailing={
            <PillButton label={follows ? '互相关注' : '回关'} primary={!follows} busy={busy} onTap={change} />
          }
          onTap={say('打开南枝')}
          onHold={say('按住南枝')}
        />
        <ContactRow
          id="2"
          name="一个名字很长很长很长的大神"
          avatarUrl={undefined}
          marks={<ServiceTagRow compact showMark serviceTypes={['COMPANION', 'COACHING']} />}
          presence="离线"
          subtitle="@zhouzhou"
          trailing={<PillButton label="已关注" onTap={say('取消关注')} />}
          onTap={say('打开')}
        />
        <ContactRow id="3" name="周末开黑小队" avatarUrl={undefined} isGroup onTap={say('打开群聊')} />
      </div>
      <SectionCard>
        <InfoRow icon={HeartIcon} label="关系" value="互相关注" />
        <InfoRow icon={PlaceIcon} label="地区" value="" />
      </SectionCard>
      <SectionCard>
        <SettingsRow icon={NameIcon} label="我在本群的昵称" value="未设置" onTap={say('昵称')} />
        <SettingsRow
          icon={PeopleIcon}
          label="群管理"
          value="12 条入群申请"
          highlighted
          onTap={showGroupActions}
        />
        <SwitchRow icon={MuteIcon} label="全员禁言" value={isMuted} onTap={() => setMuted(!isMuted)} />
        <SettingsRow icon={LeaveIcon} label="退出群聊" destructive onTap={say('退出')} />
      </SectionCard>
    </div>
  );
}
