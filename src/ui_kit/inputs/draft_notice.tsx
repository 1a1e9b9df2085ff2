import { observer } from 'mobx-react-lite';
import { Tappable } from '../basics/tappable';
import { showConfirmDialog } from '../overlays/confirm_dialog';
import type { FormDraft } from './form_draft';

interface NoticeProps {
  draft: Pick<FormDraft<object>, 'isRestored' | 'reset'> & { isOutdated?: boolean };
  disabled?: boolean;
  className?: string;
}

/** Says that a form holds what was written in it last time, and takes it out again. */
export const DraftNotice = observer(({ draft, disabled, className = '' }: NoticeProps) => {
  const clear = async () => {
    const isSure = await showConfirmDialog({
      title: '清空草稿',
      message: '未提交的内容将被清空，无法恢复。',
      confirmLabel: '清空',
      danger: true,
    });
    if (isSure) draft.reset();
  };
  if (!draft.isRestored) return null;
  return (
    <p
      className={`flex items-center justify-between rounded-12 bg-accent-tint px-12 text-12 text-secondary ${className}`}
    >
      {draft.isOutdated ? '已恢复草稿，原内容已在别处更新，请核对' : '已恢复上次没有提交的内容'}
      <Tappable
        disabled={disabled}
        onTap={clear}
        className="min-h-40 shrink-0 ps-12 font-extrabold text-accent"
      >
        清空草稿
      </Tappable>
    </p>
  );
});
