import { observer } from 'mobx-react-lite';
import { type MouseEvent, useEffect } from 'react';
import { Tappable } from '@/ui_kit/basics/tappable';
import { useGesture } from '@/ui_kit/gestures';
import { VoiceLevelBar } from './voice_level_bar';
import { toastHoldToTalk, type VoiceRecorder } from './voice_recorder';

const CANCEL_DISTANCE = 60;

/**
 * Records while pressed. Sliding up before releasing discards the recording. With the keyboard, one press starts
 * recording and the next one sends.
 */
export const HoldToTalkBar = observer(({ recorder }: { recorder: VoiceRecorder }) => {
  const begin = () => {
    void recorder.start();
    return true;
  };
  const press = useGesture<HTMLButtonElement>({
    take: begin,
    hold: begin,
    holdTime: 120,
    move: ({ dy }) => recorder.armCancel(dy < -CANCEL_DISTANCE),
    end(_, isInterrupted) {
      if (isInterrupted || recorder.isCancelArmed) recorder.cancel();
      else void recorder.finish();
    },
  });
  const { isRecording, isCancelArmed, clock } = recorder;
  useEffect(() => recorder.cancel, [recorder]);
  const toggle = (event: MouseEvent) => {
    // Clicks made with the keyboard have no detail.
    if (event.detail) return;
    event.stopPropagation();
    void (isRecording ? recorder.finish() : recorder.start());
  };
  const tone = isCancelArmed
    ? 'bg-danger/12 text-danger'
    : isRecording
      ? 'bg-accent-tint text-accent'
      : 'text-secondary';
  return (
    <Tappable
      ref={press}
      press="none"
      label={isRecording ? '发送语音' : undefined}
      onTap={toastHoldToTalk}
      onClickCapture={toggle}
      className={`flex min-h-36 grow touch-none items-center justify-center gap-10 rounded-full text-13 font-semibold transition-colors select-none ${tone}`}
    >
      {isRecording ? (
        <>
          <VoiceLevelBar source={recorder} bars={11} lowest={3} highest={20} />
          <span className="text-12 font-bold tabular-nums">{isCancelArmed ? '松开取消' : clock}</span>
        </>
      ) : (
        '按住 说话'
      )}
    </Tappable>
  );
});
