import { showConfirmDialog } from './confirm_dialog';

interface Replacing {
  /** The name of the text, such as "群公告". */
  name: string;
  /** The text that is currently saved. */
  saved: string;
  /** The label of the button that saves. */
  label: string;
}

/** Asks before a text that was changed elsewhere is overwritten, and shows it. */
export const confirmReplacing = ({ name, saved, label }: Replacing) =>
  showConfirmDialog({
    title: `${name}已在别处更新`,
    message: `${saved || '（内容已清空）'}\n\n${label}后会替换以上内容。`,
    confirmLabel: label,
    danger: true,
  });
