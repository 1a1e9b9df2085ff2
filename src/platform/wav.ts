const HEADER_BYTES = 44;
const BYTES_PER_SAMPLE = 2;

/** The sound's first channel as a WAV file with 16 bits per sample. */
export function encodeWav(sound: Pick<AudioBuffer, 'getChannelData' | 'sampleRate'>): Blob {
  const samples = sound.getChannelData(0);
  const length = samples.length * BYTES_PER_SAMPLE;
  const view = new DataView(new ArrayBuffer(HEADER_BYTES + length));
  const write = (offset: number, text: string) => {
    for (const [index, character] of [...text].entries())
      view.setUint8(offset + index, character.charCodeAt(0));
  };
  write(0, 'RIFF');
  view.setUint32(4, HEADER_BYTES - 8 + length, true);
  write(8, 'WAVEfmt ');
  view.setUint32(16, 16, true); // length of the format section
  view.setUint16(20, 1, true); // uncompressed
  view.setUint16(22, 1, true); // one channel
  view.setUint32(24, sound.sampleRate, true);
  view.setUint32(28, sound.sampleRate * BYTES_PER_SAMPLE, true);
  view.setUint16(32, BYTES_PER_SAMPLE, true);
  view.setUint16(34, 8 * BYTES_PER_SAMPLE, true);
  write(36, 'data');
  view.setUint32(40, length, true);
  samples.forEach((sample, index) => {
    const clipped = Math.max(-1, Math.min(1, sample));
    view.setInt16(HEADER_BYTES + index * BYTES_PER_SAMPLE, clipped * 0x7fff, true);
  });
  return new Blob([view.buffer as ArrayBuffer], { type: 'audio/wav' });
}
