/*
 * Offers one button for each kind of overlay and reports in a toast what the overlay answered.
 * Dialogs, sheets and the text detail come from a table of named functions that each return a
 * promise, and the same open helper awaits them and the bubble menu alike. The bubble menu has its
 * own button component because it needs the tapped element to work out where to appear.
 */
import { useRef } from 'react';
import { Tappable } from '@/ui_kit/basics/tappable';
import { showBubbleMenu } from '@/ui_kit/overlays/bubble_menu';
import { showConfirmDialog } from '@/ui_kit/overlays/confirm_dialog';
import { showConfirmSheet } from '@/ui_kit/overlays/confirm_sheet';
import { showContentSheet } from '@/ui_kit/overlays/content_sheet';
import { DialogButton } from '@/ui_kit/overlays/dialog_button';
import { LabelValueRow } from '@/ui_kit/overlays/label_value_row';
import { showOptionSheet } from '@/ui_kit/overlays/option_sheet';
import { showTextDetail } from '@/ui_kit/overlays/text_detail';
import { showInfoToast } from '@/ui_kit/overlays/toasts';
import CheckIcon from '~icons/ic/outline-check-circle';
import FolderIcon from '~icons/ic/outline-folder-open';
import PhotosIcon from '~icons/ic/outline-photo-library';
import CopyIcon from '~icons/ic/round-content-copy';
import DeleteIcon from '~icons/ic/round-delete-outline';
import ReplyIcon from '~icons/ic/round-reply';

/**
 * Thirty lines joined by line breaks, long enough to make overlays scroll or clip; the places that
 * render it directly use whitespace-pre-line, without which the breaks would collapse into spaces.
 */
const longText = Array.from(
  { length: 30 },
  (_, day) => `第 ${day + 1} 天：今晚八点之后都可以，最好是声音好听的。`,
).join('\n');

/**
 * The id tells the entries apart, and only the delete entry carries the destructive mark.
 */
const menuItems = [
  { id: 'copy', label: '复制', icon: CopyIcon },
  { id: 'reply', label: '回复', icon: ReplyIcon },
  { id: 'delete', label: '删除', icon: DeleteIcon, destructive: true },
];

/** Opens a menu at the button. */
function showMenuAt(button: Element) {
  // The rectangle is measured at tap time and in viewport coordinates, so it reflects the current
  // scroll position. The anchor lies 10 pixels in from the right edge and 10 below the top: a
  // button with right 200 and top 50 gives x 190 and y 60.
  const target = button.getBoundingClientRect();
  return showBubbleMenu({ items: menuItems, target, anchor: { x: target.right - 10, y: target.top + 10 } });
}

/**
 * The values are functions, so nothing opens until a button calls one. The keys are the button
 * labels, and the buttons appear in the order written here.
 */
const overlays: Record<string, () => Promise<unknown>> = {
  确认: () =>
    showConfirmDialog({
      title: '确认完成？',
      message: '确认后款项将结算给大神，之后仍可申请售后。',
      confirmLabel: '确认完成',
      icon: CheckIcon,
    }),
  危险: () =>
    showConfirmDialog({
      title: '删除评论',
      message: '删除后无法恢复。',
      confirmLabel: '删除',
      danger: true,
      icon: DeleteIcon,
    }),
  // Cutting at 400 characters ends the message within the sixteenth line, about half of the whole
  // text. The two false flags ask for a dialog without a cancel button that cannot be dismissed,
  // which leaves the confirm button as the way out.
  单按钮: () =>
    showConfirmDialog({
      title: '需要重新登录',
      message: longText.slice(0, 400),
      confirmLabel: '重新登录',
      showCancel: false,
      dismissible: false,
    }),
  确认面板: () =>
    showConfirmSheet({
      title: '开启青少年模式',
      message: '开启后部分功能不可用，随时可以用密码关闭。',
      confirmLabel: '去开启',
      cancelLabel: '我知道了',
      header: <div className="h-128 w-200 rounded-16 bg-accent-tint" />,
      content: <p className="text-13 whitespace-pre-line text-secondary">{longText}</p>,
    }),
  // The type argument fixes the answer to a string, so close inside the body accepts only that.
  内容面板: () =>
    showContentSheet<string>({
      title: '会话设置',
      subtitle: '南枝',
      // The body receives close and can end the sheet itself; the text passed to it becomes the
      // sheet's answer and then shows up in the toast.
      body: (close) => (
        <div className="flex flex-col gap-12">
          <LabelValueRow label="订单号" value="SO240614204816" />
          <p className="text-14 whitespace-pre-line">{longText}</p>
          <DialogButton label="完成" tone="brand" onTap={() => close('完成')} />
        </div>
      ),
    }),
  选项: () =>
    showOptionSheet({
      title: '添加纠纷证据',
      selected: 'photos',
      options: [
        { value: 'photos', title: '从相册选择', subtitle: '截图或照片，最多 9 张', icon: PhotosIcon },
        {
          value: 'files',
          title: '从文件选择',
          subtitle: '截图文件、聊天记录导出等，最多 9 个',
          icon: FolderIcon,
        },
      ],
    }),
  // Values count from 0 while titles count from 1, so the selected value 3 marks the row titled 星海
  // 4 区.
  长选项: () =>
    showOptionSheet({
      title: '选择区服',
      selected: 3,
      options: Array.from({ length: 20 }, (_, zone) => ({ value: zone, title: `星海 ${zone + 1} 区` })),
    }),
  文本详情: () => showTextDetail({ title: '南枝', subtitle: '私聊 · 06-14 19:44', text: longText }),
};

/**
 * Hands its own DOM element to the callback, which a plain tap handler would not supply.
 */
function MenuButton({ onTap }: { onTap: (button: HTMLButtonElement) => void }) {
  // Empty until the button is mounted. Reading it with an exclamation mark relies on taps coming
  // after that and on Tappable attaching the ref to its element.
  const button = useRef<HTMLButtonElement>(null);
  return (
    <Tappable
      ref={button}
      className="rounded-14 bg-surface px-14 py-10 text-13"
      onTap={() => onTap(button.current!)}
    >
      气泡菜单
    </Tappable>
  );
}

export default function Overlays() {
  // Waits until the overlay is closed before the toast appears; a rejected promise would skip the
  // toast.
  const open = async (overlay: () => Promise<unknown>) => {
    const answer = await overlay();
    // JSON.stringify gives undefined for an undefined answer, and the ?? operator then supplies
    // the fallback word. Answers such as null, false or 0 become text and are shown as they are.
    showInfoToast(`回答：${JSON.stringify(answer) ?? '没有'}`);
  };
  // The container is relative so that the three menu buttons can be placed near its top left,
  // right side and bottom. Each passes a different rectangle to the menu, which makes its
  // placement near the edges visible.
  return (
    <div className="relative flex min-h-full flex-wrap content-start gap-10 p-16 pt-56">
      {Object.entries(overlays).map(([name, overlay]) => (
        <Tappable
          key={name}
          className="rounded-14 bg-surface px-14 py-10 text-13"
          onTap={() => open(overlay)}
        >
          {name}
        </Tappable>
      ))}
      {['top-0 left-16', 'top-300 right-16', 'bottom-16 left-100'].map((place) => (
        <div key={place} className={`absolute ${place}`}>
          <MenuButton onTap={(button) => open(() => showMenuAt(button))} />
        </div>
      ))}
    </div>
  );
}
