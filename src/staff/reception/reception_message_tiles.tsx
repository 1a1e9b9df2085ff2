import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import { Tappable } from '@/ui_kit/basics/tappable';
import ReplyIcon from '~icons/ic/outline-bedtime';
import WelcomeIcon from '~icons/ic/outline-waving-hand';
import ChevronIcon from '~icons/ic/round-chevron-right';
import { chooseReceptionMessage } from './reception_choices';
import type { ReceptionProfile, ReceptionTextKind } from './reception_profile';
import type { ReceptionSettings } from './reception_settings';

const icons = { welcome: WelcomeIcon, offlineReply: ReplyIcon };

interface ReceptionMessageTileProps<Profile extends ReceptionProfile> {
  settings: ReceptionSettings<Profile>;
  kind: ReceptionTextKind;
}

/** An automatic message, with its current text. */
export const ReceptionMessageTile = observer(function ReceptionMessageTile<Profile extends ReceptionProfile>({
  settings,
  kind,
}: ReceptionMessageTileProps<Profile>) {
  const { profile, desk } = settings;
  if (!profile) return null;
  const { isOwn, sentText } = profile[kind];
  const isSaving = settings.isSaving(kind);
  const { title } = desk.texts[kind];
  const Drawing = icons[kind];
  return (
    <Tappable
      label={title}
      aria-description={sentText}
      disabled={isSaving}
      onTap={() => chooseReceptionMessage(settings, kind)}
      press="shrink"
      className="w-full rounded-16 border bg-surface px-14 py-12 text-start"
    >
      <span className="flex items-center gap-8 text-14 font-extrabold">
        <Drawing className="size-19 shrink-0 text-accent" />
        <span className="grow">{title}</span>
        <span className={`text-11 font-bold ${isOwn && !isSaving ? 'text-accent' : 'text-secondary'}`}>
          {isSaving ? '保存中' : isOwn ? '个人' : '平台'}
        </span>
        <ChevronIcon className="size-17 shrink-0 text-secondary rtl:-scale-x-100" />
      </span>
      <span className="mt-6 line-clamp-3 text-12 text-secondary wrap-anywhere">{sentText}</span>
      {kind === 'offlineReply' && (
        <span className="mt-6 block text-11 text-secondary">
          {profile.workStatus === 'OFFLINE'
            ? `你当前已离线，${desk.writer}发消息会收到这段回复`
            : '把接待状态设为「已离线」后生效'}
        </span>
      )}
    </Tappable>
  );
});

export const ReceptionMessageTiles = observer(({ settings }: { settings: ReceptionSettings }) => {
  useEffect(() => {
    settings.loadIfMissing();
  }, [settings]);
  if (!settings.profile) return null;
  return (
    <div className="flex flex-col gap-10">
      <ReceptionMessageTile settings={settings} kind="welcome" />
      <ReceptionMessageTile settings={settings} kind="offlineReply" />
    </div>
  );
});
