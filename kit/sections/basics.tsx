/*
 * Shows the basic components in the states that are hard to reach in the real app: busy, disabled,
 * destructive, overlong and empty. Small groups (buttons, controls over a picture, waiting signs,
 * settings) are stacked by the default export. Most handlers just raise a toast, so a tap can be
 * seen to arrive; the buttons and settings groups keep a little local state to show components
 * changing together.
 */
import { useState } from 'react';
import { GradientPrimaryButton, PrimaryActionButton, TextLinkButton } from '@/ui_kit/basics/action_buttons';
import { buildLoadFailureView, EmptyStateView, RetryPill } from '@/ui_kit/basics/empty_state';
import { GlassIconButton, GlassSurface, MediaOverlayButton } from '@/ui_kit/basics/glass';
import {
  CircleIconButton,
  OverlayIconButton,
  SearchIconButton,
  ToolbarIconButton,
} from '@/ui_kit/basics/icon_buttons';
import { LoadingIndicator } from '@/ui_kit/basics/loading_indicator';
import { LoadingView } from '@/ui_kit/basics/loading_view';
import { PageBackButton, PageHeader } from '@/ui_kit/basics/page_header';
import { ProgressRing } from '@/ui_kit/basics/progress_ring';
import { SettingsNavRow, SettingsSection, SettingsSwitchRow } from '@/ui_kit/basics/settings_rows';
import { StarRating } from '@/ui_kit/basics/star_rating';
import { ToggleSwitch } from '@/ui_kit/basics/toggle_switch';
import { showToast } from '@/ui_kit/overlays/toasts';
import BellIcon from '~icons/ic/outline-notifications';
import OrdersIcon from '~icons/ic/outline-receipt-long';
import BackIcon from '~icons/ic/round-arrow-back-ios-new';
import CloseIcon from '~icons/ic/round-close';
import ExitIcon from '~icons/ic/round-logout';
import NoteIcon from '~icons/ic/round-music-note';
import ScanIcon from '~icons/ic/round-qr-code-scanner';
import SaveIcon from '~icons/ic/round-save-alt';
import SearchIcon from '~icons/ic/round-search';
import ShareIcon from '~icons/ic/round-share';
import ShakeIcon from '~icons/ic/round-vibration';

/**
 * The shared handler for controls with no state of their own. The toast proves that the tap
 * reached the component.
 */
const tapped = () => showToast('点了一下');
/**
 * Longer than one line on a phone, for the places where a title, subtitle, message or trailing
 * text has to be cut or wrapped.
 */
const LONG = '一行放不下的很长很长的标题，要用省略号收尾才对';

const Buttons = () => {
  // One flag for the submit, login and 确认充值 buttons: a tap on one of them puts all three into the
  // busy state, so their waiting looks can be compared side by side.
  const [busy, setBusy] = useState(false);
  const work = () => {
    setBusy(true);
    // Nothing real is awaited. Two seconds is long enough to see the busy state and its way back.
    setTimeout(() => setBusy(false), 2000);
  };
  // The 还不能点 button gets no onPressed at all, which is the case of an action that isn't available
  // yet. The link sits inside running text to show how it lines up with the words before it.
  return (
    <div className="flex flex-col gap-12 px-16">
      <PrimaryActionButton label="提交" onPressed={work} busy={busy} icon={SaveIcon} />
      <PrimaryActionButton label="存为草稿" onPressed={tapped} primary={false} />
      <PrimaryActionButton label="删除" onPressed={tapped} danger />
      <GradientPrimaryButton label="登录" onPressed={work} busy={busy} />
      <GradientPrimaryButton label="确认充值" onPressed={work} busy={busy} flat />
      <GradientPrimaryButton label="还不能点" />
      <p className="text-12 text-secondary">
        登录即表示同意
        <TextLinkButton label="《用户协议》" onTap={tapped} />
      </p>
    </div>
  );
};

/**
 * Controls that have to stay readable on a photograph. The accent colour lies under the picture
 * and fills the strip while the picture hasn't loaded. The last button is permanently busy, next
 * to an idle one of the same kind.
 */
const OverPicture = () => (
  <div className="flex items-center gap-8 bg-[url(/assets/provider_covers/sakura.svg)] bg-accent bg-cover p-16">
    <MediaOverlayButton icon={BackIcon} label="返回" onTap={tapped} />
    <MediaOverlayButton icon={ShareIcon} label="分享" onTap={tapped} />
    <OverlayIconButton icon={CloseIcon} label="关闭" onTap={tapped} />
    <OverlayIconButton icon={CloseIcon} label="保存" onTap={tapped} busy />
  </div>
);

/**
 * Progress is given as a fraction, so 0.6 stands for 60%. The ring draws 0.285 while its child is
 * fixed text: 28.5% rounded by hand to 29%, so whoever changes one must change the other. The
 * rating appears once with a half star and once with no rating at all.
 */
const Waiting = () => (
  <div className="flex flex-wrap items-center gap-16 px-16">
    <LoadingIndicator />
    <LoadingIndicator dotSize={3} dotGap={2} className="text-danger" />
    <LoadingIndicator spinning />
    <LoadingIndicator progress={0.6} />
    <ProgressRing progress={0.285} size={48} strokeWidth={4} className="text-success">
      <b className="text-11">29%</b>
    </ProgressRing>
    <StarRating rating={3.5} starSize={13} />
    <StarRating />
    <LoadingView fill={false} caption="加载资料" />
  </div>
);

const Settings = () => {
  // Shared by three controls: the first switch row and the first bare switch both show and change
  // it, and the vibration row is enabled by it. Turning either switch off therefore moves the
  // other one too and disables that row.
  const [on, setOn] = useState(true);
  // The vibration row has a fixed value of false, so a tap shows a toast and the switch stays
  // where it is. The logout row puts a doubled long subtitle next to a long trailing text, so that
  // both compete for the same width. The last three bare switches have fixed values as well and
  // cover busy, disabled on and disabled off.
  return (
    <div className="flex flex-col gap-10 px-16">
      <SettingsSection title="消息">
        <SettingsSwitchRow
          icon={BellIcon}
          tint="var(--color-accent)"
          title="新消息通知"
          subtitle="锁屏时也能收到"
          value={on}
          onChange={setOn}
        />
        <SettingsSwitchRow
          icon={ShakeIcon}
          tint="#14b8a6"
          title="操作时震动"
          subtitle="轻点按钮时给出反馈"
          value={false}
          onChange={tapped}
          enabled={on}
        />
        <SettingsNavRow
          icon={NoteIcon}
          tint="var(--color-warning)"
          title="提示音"
          subtitle="私聊和群聊可以分开选"
          trailingText="未选择"
          highlight="warning"
          onTap={tapped}
        />
        <SettingsNavRow
          icon={ExitIcon}
          tint="var(--color-danger)"
          title="退出登录"
          titleColor="var(--color-danger)"
          subtitle={`${LONG}，${LONG}`}
          trailingText={LONG}
          onTap={tapped}
        />
      </SettingsSection>
      <div className="flex gap-12">
        <ToggleSwitch label="开关" value={on} onTap={() => setOn(!on)} />
        <ToggleSwitch label="开关" value busy onTap={tapped} />
        <ToggleSwitch label="开关" value enabled={false} onTap={tapped} />
        <ToggleSwitch label="开关" value={false} enabled={false} onTap={tapped} />
      </div>
    </div>
  );
};

export default function Basics() {
  // The three headers cover a subtitle with a text action, a long title beside two icons with a
  // subtitle of nothing but spaces, and a destructive action. The load failure view is built by a
  // plain function call, not as an element, so it must stay free to be called during render. The
  // two retry pills compare the default wording with a long message.
  return (
    <div className="flex flex-col gap-20 pb-40">
      <div>
        <PageHeader title="订单详情" subtitle="SO240614204816" actionLabel="举报" onAction={tapped} />
        <PageHeader title={LONG} subtitle="  " onSearch={tapped} onMore={tapped} />
        <PageHeader title="评论" actionLabel="删除(3)" onAction={tapped} actionDestructive />
        <div className="flex items-center">
          <PageBackButton />
          <SearchIconButton onTap={tapped} />
          <ToolbarIconButton icon={ScanIcon} label="扫一扫" onTap={tapped} />
          <CircleIconButton icon={CloseIcon} label="关闭" onTap={tapped} />
          <GlassIconButton icon={BackIcon} label="返回" onTap={tapped} size={44} iconSize={17} />
          <GlassSurface blur={18} className="rounded-full px-14 py-10 text-13">
            南枝
          </GlassSurface>
        </div>
      </div>
      <OverPicture />
      <Settings />
      <Buttons />
      <Waiting />
      <EmptyStateView
        icon={OrdersIcon}
        title="还没有订单"
        description="找一位合拍的大神，开一局试试"
        actionLabel="去看看大神"
        actionIcon={SearchIcon}
        onAction={tapped}
      />
      {buildLoadFailureView({ onRetry: tapped, compact: true })}
      <RetryPill onRetry={tapped} />
      <RetryPill onRetry={tapped} message={LONG} retryLabel="重试" />
    </div>
  );
}
