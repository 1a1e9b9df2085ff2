import { observer } from 'mobx-react-lite';
import { isSessionChange } from '@/core/session/session_scope';
import { PrimaryActionButton } from '@/ui_kit/basics/action_buttons';
import { DraftNotice } from '@/ui_kit/inputs/draft_notice';
import { type FormDraft, openDraft } from '@/ui_kit/inputs/form_draft';
import { TextArea } from '@/ui_kit/inputs/text_area';
import { confirmReplacing } from '@/ui_kit/overlays/confirm_replacing';
import { showContentSheet } from '@/ui_kit/overlays/content_sheet';
import { showOptionSheet } from '@/ui_kit/overlays/option_sheet';
import { showErrorToast, showSuccessToast, showWarningToast } from '@/ui_kit/overlays/toasts';
import PlatformIcon from '~icons/ic/round-auto-awesome';
import AvailableIcon from '~icons/ic/round-check-circle';
import OfflineIcon from '~icons/ic/round-do-not-disturb-on';
import OwnIcon from '~icons/ic/round-edit-note';
import BusyIcon from '~icons/ic/round-hourglass-top';
import { workStatusColor, workStatuses, workStatusLabel } from './reception_desks';
import type { ReceptionProfile, ReceptionTextKind } from './reception_profile';
import type { ReceptionSettings } from './reception_settings';

const statusIcons = { AVAILABLE: AvailableIcon, BUSY: BusyIcon, OFFLINE: OfflineIcon };

/** Reports the result even after the page has closed. */
async function save(change: Promise<void>, done: string) {
  try {
    await change;
    showSuccessToast(done);
  } catch (error) {
    if (!isSessionChange(error)) showErrorToast(error);
  }
}

/** Lets the staff member choose a status. */
export async function chooseWorkStatus<Profile extends ReceptionProfile>(
  settings: ReceptionSettings<Profile>,
) {
  const status = await showOptionSheet({
    title: '设置接待状态',
    selected: settings.profile?.workStatus,
    options: workStatuses.map((value) => ({
      value: value as string,
      title: workStatusLabel(value),
      subtitle: settings.desk.statusHints[value],
      icon: statusIcons[value],
      iconColor: workStatusColor(value),
    })),
  });
  if (!status || !settings.profile) return;
  await save(settings.setWorkStatus(status), '接待状态已更新');
}

/** Lets the staff member choose the platform's text or write a personal one. */
export async function chooseReceptionMessage<Profile extends ReceptionProfile>(
  settings: ReceptionSettings<Profile>,
  kind: ReceptionTextKind,
) {
  const { title, noun, ownHint, note, editorTitle } = settings.desk.texts[kind];
  const isOwn = await showOptionSheet({
    title,
    selected: settings.profile?.[kind].isOwn,
    options: [
      {
        value: false,
        title: `使用平台${noun}`,
        subtitle: '平台更新后自动使用最新内容',
        icon: PlatformIcon,
      },
      { value: true, title: `使用个人${noun}`, subtitle: ownHint, icon: OwnIcon },
    ],
  });
  if (isOwn === undefined || !settings.profile) return;
  const done = `${title}已更新`;
  if (!isOwn) return save(settings.setText(kind), done);
  const draft = openTextDraft(settings, kind);
  const text = await showContentSheet<string>({
    title: editorTitle,
    subtitle: note,
    body: (close) => <TextEditor draft={draft} name={`个人${noun}`} onDone={close} />,
  });
  if (!text) return;
  // Another phone may have changed the text since the draft was begun.
  openTextDraft(settings, kind);
  const saved = settings.profile[kind].ownText;
  if (draft.isOutdated && !(await confirmReplacing({ name: title, saved, label: '保存' }))) return;
  await draft.save(() => settings.setText(kind, text), { done });
}

export function openTextDraft({ desk, profile }: ReceptionSettings, kind: ReceptionTextKind) {
  const known = profile?.[kind];
  return openDraft(`${desk.path}_${kind}`, { text: known?.ownText || known?.platformText || '' });
}

interface TextEditorProps {
  draft: FormDraft<{ text: string }>;
  name: string;
  onDone: (text: string) => void;
}

const TextEditor = observer(({ draft, name, onDone }: TextEditorProps) => {
  const { text } = draft.values;
  const submit = () => {
    if (text.trim()) onDone(text.trim());
    else showWarningToast(`${name}不能为空`);
  };
  return (
    <div className="flex flex-col gap-12">
      <DraftNotice draft={draft} />
      <TextArea
        value={text}
        onChange={(typed) => draft.change({ text: typed })}
        placeholder={`请输入${name}`}
        aria-label={name}
        maxLength={500}
        minLines={4}
        maxLines={7}
      />
      <PrimaryActionButton label={`保存并启用${name}`} onPressed={submit} />
    </div>
  );
});
