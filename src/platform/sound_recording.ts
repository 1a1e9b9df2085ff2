import { withTimeout } from '@/core/values/tasks';
import { LocalFile } from './files';
import { encodeWav } from './wav';

/** A running recording. The microphone is on until it is stopped or cancelled. */
export interface Recording {
  /** Returns a WAV file, which every device can play. Throws if nothing was recorded. */
  stop(): Promise<{ file: LocalFile; seconds: number }>;
  cancel(): void;
}

const LEVEL_INTERVAL_MS = 80;
const STOP_TIMEOUT_MS = 5000;
/** Enough for speech, at 16 kB per second. */
const SAMPLE_RATE = 8000;

let openMicrophones = 0;

/** The app stays silent while it is open, since its sounds would be recorded. */
export const isMicrophoneOpen = () => openMicrophones > 0;

/** Opens the microphone. `onLevel` receives the loudness from 0 to 1. */
export async function startRecording(onLevel: (level: number) => void): Promise<Recording> {
  const microphone = await navigator.mediaDevices.getUserMedia({ audio: true });
  const context = new AudioContext();
  const analyser = context.createAnalyser();
  context.createMediaStreamSource(microphone).connect(analyser);
  const meter = setInterval(() => onLevel(loudnessIn(analyser)), LEVEL_INTERVAL_MS);
  openMicrophones++;
  let isOpen = true;
  const close = () => {
    if (isOpen) openMicrophones--;
    isOpen = false;
    clearInterval(meter);
    for (const track of microphone.getTracks()) track.stop();
    void context.close();
  };

  const recorder = new MediaRecorder(microphone);
  const chunks: Blob[] = [];
  recorder.ondataavailable = ({ data }) => chunks.push(data);
  const stopped = new Promise((resolve) => {
    recorder.onstop = resolve;
  });
  recorder.start();

  return {
    async stop() {
      // A phone call may have stopped it already.
      if (recorder.state !== 'inactive') recorder.stop();
      try {
        await withTimeout(stopped, STOP_TIMEOUT_MS);
      } finally {
        close();
      }
      const sound = await decode(new Blob(chunks));
      return { file: LocalFile.from(encodeWav(sound), `voice_${Date.now()}.wav`), seconds: sound.duration };
    },
    cancel: close,
  };
}

function loudnessIn(analyser: AnalyserNode): number {
  const samples = new Float32Array(analyser.fftSize);
  analyser.getFloatTimeDomainData(samples);
  return Math.sqrt(samples.reduce((sum, sample) => sum + sample ** 2, 0) / samples.length);
}

/** Browsers record in different formats, which others cannot play. */
const decode = async (recorded: Blob) =>
  new OfflineAudioContext(1, 1, SAMPLE_RATE).decodeAudioData(await recorded.arrayBuffer());
