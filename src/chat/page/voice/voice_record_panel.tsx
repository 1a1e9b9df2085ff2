import { observer } from 'mobx-react-lite';
import { ProgressRing } from '@/ui_kit/basics/progress_ring';
import CancelIcon from '~icons/ic/round-delete-outline';
import UpIcon from '~icons/ic/round-keyboard-arrow-up';
import MicIcon from '~icons/ic/round-mic';
import MicOffIcon from '~icons/ic/round-mic-off';
import { VoiceLevelBar } from './voice_level_bar';
import { LONGEST_CLIP, type VoiceRecorder } from './voice_recorder';

/** An arc over the full width, a tenth of it high, with a soft edge. */
const DOME =
  'bg-[radial-gradient(circle_calc(130vw+72px)_at_50%_calc(130vw+72px),color-mix(in_srgb,var(--color-surface)_94%,transparent)_130vw,transparent)]';

/** The panel behind the input during recording: duration, level and how to cancel. */
export const VoiceRecordPanel = observer(({ recorder }: { recorder: VoiceRecorder }) => {
  const { seconds, isCancelArmed } = recorder;
  const Mic = isCancelArmed ? MicOffIcon : MicIcon;
  return (
    <div
      data-testid="kelvaro-voice-hud-panel"
      className={`pointer-events-none absolute inset-x-0 bottom-0 flex h-[56dvh] flex-col items-center justify-center px-24 pt-44 pb-96 transition-[color,opacity] starting:opacity-0 ${DOME} ${isCancelArmed ? 'text-danger' : 'text-accent'}`}
    >
      <LevelGlow recorder={recorder}>
        <ProgressRing progress={seconds / LONGEST_CLIP} size={58} strokeWidth={3}>
          <Mic className="size-28" />
        </ProgressRing>
      </LevelGlow>
      <div className="mt-18">
        <VoiceLevelBar source={recorder} bars={27} lowest={5} highest={46} />
      </div>
      <p className="mt-16 flex items-baseline gap-6 tabular-nums">
        <span className="text-[28px] leading-none font-light">{recorder.clock}</span>
        <span className="text-12 text-secondary">/ {LONGEST_CLIP}″</span>
      </p>
      <Hint isCancelArmed={isCancelArmed} />
    </div>
  );
});

const Hint = ({ isCancelArmed }: { isCancelArmed: boolean }) => {
  const Sign = isCancelArmed ? CancelIcon : UpIcon;
  return (
    <p
      className={`mt-14 flex items-center gap-5 rounded-full border px-14 py-7 text-12 font-semibold transition-colors ${isCancelArmed ? 'border-danger/28 bg-danger/14' : 'bg-secondary/8 text-secondary'}`}
    >
      <Sign className="size-14 shrink-0" />
      {isCancelArmed ? '松开手指，取消发送' : '上滑到弧顶取消，松开发送'}
    </p>
  );
};

/** Its glow follows the level. */
const LevelGlow = observer(
  ({ recorder, children }: { recorder: VoiceRecorder; children: React.ReactNode }) => {
    const { level } = recorder;
    const strength = Math.round((Math.sqrt(level) * 0.26 + 0.1) * 100);
    return (
      <div
        className="rounded-full bg-surface/72 p-8"
        style={{
          boxShadow: `0 0 ${20 + 18 * level}px ${1 + 5 * level}px color-mix(in srgb, currentColor ${strength}%, transparent)`,
        }}
      >
        {children}
      </div>
    );
  },
);
