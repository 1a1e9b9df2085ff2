import { showConfirmDialog } from './confirm_dialog';

interface Replacing {
  /** The name of the text, such as "群公告". */
  name: string;
  /** The text as it is saved now. */
  saved: string;
  /** The label of the button that saves. */
  label: string;
}

/** Shows a text that was changed elsewhere before the user's own replaces it. */
export const confirmReplacing = ({ name, saved, label }: Replacing) =>
  showConfirmDialog({
    title: `${name}已在别处更新`,
    message: `${saved || '（内容已清空）'}\n\n${label}后会替换以上内容。`,
    confirmLabel: label,
    danger: true,
  });
