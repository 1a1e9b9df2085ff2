import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { KelvaroPermissionState, requestPermission } from '@/platform/permissions';
import { startRecording } from '@/platform/sound_recording';
import { toasts } from '@/ui_kit/overlays/toasts';
import { ScreenScope } from '@/ui_kit/screen_model';
import { type VoiceClip, VoiceRecorder } from './voice_recorder';

vi.mock('@/platform/sound_recording', () => ({ startRecording: vi.fn() }));
vi.mock('@/platform/permissions', async (original) => ({
  ...(await original<object>()),
  requestPermission: vi.fn(),
}));

const recording = { stop: vi.fn(async () => ({ file: 'sound', seconds: 59.2 })), cancel: vi.fn() };
let scope: ScreenScope;
let clips: VoiceClip[];
let recorder: VoiceRecorder;

beforeEach(() => {
  vi.useFakeTimers();
  vi.mocked(requestPermission).mockResolvedValue(KelvaroPermissionState.granted);
  vi.mocked(startRecording).mockResolvedValue(recording as never);
  toasts.current = undefined;
  scope = new ScreenScope();
  clips = [];
  recorder = new VoiceRecorder(scope, (clip) => clips.push(clip));
});
afterEach(() => {
  vi.clearAllMocks();
  vi.useRealTimers();
});

/** Releases the button before the given step of the start has finished. */
async function letGoDuring(step: typeof requestPermission | typeof startRecording, answer: unknown) {
  let finish = (_: unknown) => {};
  vi.mocked(step as typeof startRecording).mockReturnValueOnce(
    new Promise((resolve) => {
      finish = resolve as typeof finish;
    }),
  );
  const start = recorder.start();
  await vi.advanceTimersByTimeAsync(0);
  await recorder.finish();
  finish(answer);
  await start;
}

test('releasing the button too early closes the microphone and sends nothing', async () => {
  await letGoDuring(requestPermission, KelvaroPermissionState.granted);
  expect(startRecording).not.toHaveBeenCalled();
  await letGoDuring(startRecording, recording);
  await recorder.start();
  await vi.advanceTimersByTimeAsync(300);
  await recorder.finish();
  expect(recording.cancel).toHaveBeenCalledTimes(2);
  expect([recorder.isRecording, clips]).toEqual([false, []]);
  expect(toasts.current?.text).toBe('请按住说话，松开发送');
});

test('a clip is sent on release or after a minute, even if the page closes, unless the finger is on "cancel"', async () => {
  await recorder.start();
  await vi.advanceTimersByTimeAsync(60_300);
  await recorder.finish();
  expect([clips, toasts.current]).toEqual([[{ file: 'sound', seconds: 60 }], undefined]);

  await recorder.start();
  recorder.armCancel(true);
  await vi.advanceTimersByTimeAsync(60_300);
  expect([recorder.isRecording, clips.length]).toEqual([false, 1]);

  await recorder.start();
  await vi.advanceTimersByTimeAsync(1000);
  const finished = recorder.finish();
  scope.close();
  await finished;
  expect(clips).toHaveLength(2);
});

test('closing the page during a recording discards it', async () => {
  await recorder.start();
  scope.close();
  expect(recording.cancel).toHaveBeenCalledOnce();
  await recorder.finish();
  expect(clips).toEqual([]);
});
