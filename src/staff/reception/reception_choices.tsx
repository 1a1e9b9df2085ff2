import { observer } from 'mobx-react-lite';
import { isSessionChange } from '@/core/session/session_scope';
import { PrimaryActionButton } from '@/ui_kit/basics/action_buttons';
import { TextArea } from '@/ui_kit/inputs/text_area';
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

/** Whoever leaves the page meanwhile has to know all the same how people find him. */
async function save(change: Promise<void>, done: string) {
  try {
    await change;
    showSuccessToast(done);
  } catch (error) {
    if (!isSessionChange(error)) showErrorToast(error);
  }
}

/** Lets somebody say whether he receives people now. */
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
  if (!status) return;
  await save(settings.setWorkStatus(status), '接待状态已更新');
}

/** Lets somebody choose between the platform's text and one of his own, which he writes here. */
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
  const text = isOwn
    ? await showContentSheet<string>({
        title: editorTitle,
        subtitle: note,
        body: (close) => <TextEditor settings={settings} kind={kind} onDone={close} />,
      })
    : undefined;
  if (isOwn && !text) return;
  await save(settings.setText(kind, text), `${title}已更新`);
}

interface TextEditorProps {
  settings: ReceptionSettings<ReceptionProfile>;
  kind: ReceptionTextKind;
  onDone: (text: string) => void;
}

/** What is typed stays until it is saved, also when the sheet closes or the backend refuses it. */
const TextEditor = observer(({ settings, kind, onDone }: TextEditorProps) => {
  const { drafts, profile, desk } = settings;
  const name = `个人${desk.texts[kind].noun}`;
  const known = profile?.[kind];
  const text = drafts.get(kind) ?? (known?.ownText || known?.platformText || '');
  const submit = () => {
    if (text.trim()) onDone(text.trim());
    else showWarningToast(`${name}不能为空`);
  };
  return (
    <div className="flex flex-col gap-12">
      <TextArea
        value={text}
        onChange={(typed) => drafts.set(kind, typed)}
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
