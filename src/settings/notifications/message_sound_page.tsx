import { observer } from 'mobx-react-lite';
import { notificationPreferences } from '@/chat_service/preferences/notification_preferences';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { SETTINGS_ROW, SettingsRowText, SettingsSection } from '@/ui_kit/basics/settings_rows';
import { Tappable } from '@/ui_kit/basics/tappable';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import CheckIcon from '~icons/ic/round-check';
import MusicIcon from '~icons/ic/round-music-note';
import { MessageSoundScreen } from './message_sound_screen';

const TINTS = ['var(--color-accent)', 'var(--color-companion)'] as const;

export const MessageSoundPage: PageView = observer(({ close }) => {
  const screen = useScreen((scope) => new MessageSoundScreen(scope, close));
  const { sounds } = notificationPreferences;
  return (
    <PageFrame title="消息提示音" className="scroll-y px-16 pt-8 pb-safe">
      <SettingsSection title="选择提示音">
        {sounds.map((sound, index) => (
          <SoundChoiceRow
            key={sound.soundKey}
            tint={TINTS[index % 2]!}
            title={sound.name}
            subtitle={screen.previewing === sound.soundKey ? '正在试听…' : '点击试听'}
            selected={screen.selected === sound.soundKey}
            onTap={() => screen.select(sound)}
          />
        ))}
        {!sounds.length && (
          <SoundChoiceRow
            tint={TINTS[0]}
            title="默认提示音"
            subtitle="使用系统默认的新消息提示音"
            selected
            onTap={() => undefined}
          />
        )}
      </SettingsSection>
      <Tappable
        disabled={screen.isSaving}
        onTap={screen.save}
        press="shrink"
        className={`mt-24 mb-24 h-50 w-full rounded-16 text-16 font-bold text-white ${
          screen.isSaving ? 'bg-accent/45' : 'bg-accent'
        }`}
      >
        {screen.isSaving ? '正在保存…' : '确认'}
      </Tappable>
    </PageFrame>
  );
});

interface SoundChoiceRowProps {
  tint: string;
  title: string;
  subtitle: string;
  selected: boolean;
  onTap: () => void;
}

const SoundChoiceRow = ({ selected, onTap, ...text }: SoundChoiceRowProps) => (
  <Tappable
    role="radio"
    aria-checked={selected}
    onTap={onTap}
    quiet={selected}
    press="tint"
    className={SETTINGS_ROW}
  >
    <SettingsRowText icon={MusicIcon} {...text} />
    <span
      className={`flex size-24 shrink-0 items-center justify-center rounded-full border-[1.5px] transition-colors duration-180 ${
        selected ? 'border-accent bg-accent text-white' : 'border-(--text-color-secondary) text-transparent'
      }`}
    >
      <CheckIcon className="size-16" />
    </span>
  </Tappable>
);
