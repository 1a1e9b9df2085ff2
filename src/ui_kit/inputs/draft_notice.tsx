import { observer } from 'mobx-react-lite';
import { Tappable } from '../basics/tappable';
import { showConfirmDialog } from '../overlays/confirm_dialog';
import type { FormDraft } from './form_draft';

type Draft = Pick<FormDraft<object>, 'isRestored' | 'isOutdated' | 'isSending' | 'reset'>;

function textFor({ isOutdated, isSending }: Draft): string {
  if (isSending) return '上次的内容正在提交';
  return isOutdated ? '已恢复草稿，原内容已在别处更新，请核对' : '已恢复上次没有提交的内容';
}

/** Says that the form was restored from an earlier visit, with a button to discard the draft. */
export const DraftNotice = observer(({ draft, className = '' }: { draft: Draft; className?: string }) => {
  const clear = async () => {
    const isSure = await showConfirmDialog({
      title: '清空草稿',
      message: '未提交的内容将被清空，无法恢复。',
      confirmLabel: '清空',
      danger: true,
    });
    if (isSure && !draft.isSending) draft.reset();
  };
  if (!draft.isRestored) return null;
  return (
    <p
      className={`flex min-h-40 items-center justify-between rounded-12 bg-accent-tint px-12 text-12 text-secondary ${className}`}
    >
      {textFor(draft)}
      {!draft.isSending && (
        <Tappable onTap={clear} className="min-h-40 shrink-0 ps-12 font-extrabold text-accent">
          清空草稿
        </Tappable>
      )}
    </p>
  );
});
