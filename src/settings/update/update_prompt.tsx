import type { AppInfo } from '@/platform/device';
import { openUrlExternally } from '@/platform/links';
import { IconTile } from '@/ui_kit/basics/icon_tile';
import { Tappable } from '@/ui_kit/basics/tappable';
import { type PageView, page, push, stay, useBack } from '@/ui_kit/navigation';
import { showContentSheet } from '@/ui_kit/overlays/content_sheet';
import { SheetFrame, SheetIconButton } from '@/ui_kit/overlays/sheet_frame';
import { showWarningToast } from '@/ui_kit/overlays/toasts';
import { SlideToConfirm } from '@/ui_kit/prompts/slide_to_confirm';
import NotesIcon from '~icons/ic/round-auto-awesome';
import ChevronIcon from '~icons/ic/round-chevron-right';
import CloseIcon from '~icons/ic/round-close';
import RequiredIcon from '~icons/ic/round-priority-high';
import RocketIcon from '~icons/ic/round-rocket-launch';
import DoneIcon from '~icons/ic/round-verified';
import {
  addressesOf,
  appVersionLabel,
  isBlocking,
  latestVersionTitle,
  remindTomorrow,
  type UpdateCheckResult,
  webAddressOf,
} from './update_check';
import { UpdateNotesPanel } from './update_notes_panel';

interface PromptParams {
  app: AppInfo;
  result: UpdateCheckResult;
}

/** Closes only with its own buttons, to avoid an accidental dismissal. */
const UpdatePrompt: PageView<PromptParams> = ({ app, result, close }) => {
  useBack(stay);
  const { forceUpdate, changelogHtml } = result;
  const addresses = addressesOf(result);
  const webAddress = webAddressOf(result);
  const blocks = isBlocking(result);

  /**
   * Opens the update. A forced update keeps the prompt open, because the user may return without installing.
   * Returns whether the prompt can close.
   */
  const open = async (candidates: readonly string[]) => {
    const isOpen = await openUrlExternally(...candidates);
    if (!isOpen) showWarningToast('无法打开更新地址，请在手机自带的应用商店搜索更新');
    else if (!forceUpdate) close();
    return isOpen && !forceUpdate;
  };
  const later = () => {
    if (!forceUpdate) remindTomorrow(result);
    close();
  };
  const laterLabel = () => {
    if (addresses.length) return '24 小时后提醒';
    return forceUpdate ? '更新地址暂不可用，稍后再试' : '知道了';
  };

  return (
    <SheetFrame
      title={forceUpdate ? '需要更新后继续' : '发现新版本'}
      subtitle={subtitleOf(result)}
      showClose={false}
      actions={!blocks && <SheetIconButton icon={CloseIcon} label="关闭" onTap={() => close()} />}
    >
      <div className="flex flex-col gap-12">
        <VersionHeader
          title={latestVersionTitle(result)}
          subtitle={`当前 ${appVersionLabel(app)}`}
          isRequired={forceUpdate}
        />
        {changelogHtml && <UpdateNotesEntry html={changelogHtml} />}
        {addresses.length > 0 && (
          <SlideToConfirm
            text={`向右滑动，开启 ${latestVersionTitle(result)}`}
            onConfirm={() => open(addresses)}
          />
        )}
        {addresses.length > 0 && webAddress && (
          <Tappable onTap={() => open([webAddress])} className="tap py-4 text-12 text-secondary">
            应用市场找不到？<b className="text-accent">直接下载安装包</b>
          </Tappable>
        )}
        {!blocks && <PromptTextButton label={laterLabel()} onTap={later} />}
      </div>
    </SheetFrame>
  );
};

function subtitleOf(result: UpdateCheckResult) {
  if (!result.forceUpdate) return '新体验已准备好';
  return isBlocking(result) ? '此版本已停止提供服务' : '更新地址暂未配置，请稍后重试';
}

const updatePrompt = page(() => UpdatePrompt, 'sheet');
export const showUpdatePrompt = (params: PromptParams) => push(updatePrompt, params);

export const showUpToDate = (app: AppInfo) =>
  showContentSheet({
    title: '已是最新版本',
    subtitle: `当前版本 ${appVersionLabel(app)}`,
    showClose: false,
    body: (close) => (
      <div className="flex flex-col gap-12">
        <VersionHeader
          title={appVersionLabel(app) === '未知' ? '当前版本' : appVersionLabel(app)}
          subtitle="无需进行任何操作"
        />
        <PromptTextButton label="关闭" onTap={() => close()} />
      </div>
    ),
  });

interface VersionHeaderProps {
  title: string;
  subtitle: string;
  /** Undefined if there is no update. */
  isRequired?: boolean;
}

const VersionHeader = ({ title, subtitle, isRequired }: VersionHeaderProps) => {
  const Drawing = isRequired === undefined ? DoneIcon : RocketIcon;
  return (
    <div className="flex items-center gap-12 rounded-20 bg-linear-135 from-brand to-brand-end p-16 text-white">
      <Drawing className="size-28 shrink-0" />
      <div className="min-w-0 grow">
        <p className="truncate text-19 font-black">{title}</p>
        <p className="mt-2 truncate text-12 text-white/70">{subtitle}</p>
      </div>
      {isRequired && <RequiredIcon className="size-22 shrink-0" aria-label="必须更新" />}
    </div>
  );
};

const openUpdateNotesSheet = (html: string) =>
  showContentSheet({
    title: '这次有什么新鲜事',
    subtitle: '更新内容',
    heightFactor: 0.7,
    body: () => <UpdateNotesPanel html={html} />,
  });

const UpdateNotesEntry = ({ html }: { html: string }) => (
  <Tappable
    onTap={() => openUpdateNotesSheet(html)}
    press="shrink"
    className="flex w-full items-center gap-12 rounded-16 bg-page-background p-14 text-start"
  >
    <IconTile icon={NotesIcon} color="var(--color-accent)" />
    <span className="min-w-0 grow">
      <span className="block text-14 font-extrabold">本次更新内容</span>
      <span className="mt-2 block text-12 text-secondary">点开看看，这次变好了什么</span>
    </span>
    <ChevronIcon className="size-20 shrink-0 text-tertiary" />
  </Tappable>
);

const PromptTextButton = ({ label, onTap }: { label: string; onTap: () => void }) => (
  <Tappable
    onTap={onTap}
    press="shrink"
    className="h-48 w-full rounded-16 bg-page-background text-14 font-extrabold text-secondary"
  >
    {label}
  </Tappable>
);
