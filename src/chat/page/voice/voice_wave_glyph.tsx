import './voice_wave_glyph.css';

const PROFILE = [4, 8, 12, 16, 8, 12, 4];
const CYCLE_MS = 650;

/** Stretches the profile over all bars. */
function barHeight(index: number, count: number): number {
  if (count === 1) return 16;
  const place = (index * (PROFILE.length - 1)) / (count - 1);
  const before = PROFILE[Math.floor(place)]!;
  const after = PROFILE[Math.ceil(place)]!;
  return before + (after - before) * (place % 1);
}

interface VoiceWaveGlyphProps {
  bars: number;
  isPlaying: boolean;
}

/** The wave of a voice message, in the text colour. Animated during playback. */
export const VoiceWaveGlyph = ({ bars, isPlaying }: VoiceWaveGlyphProps) => (
  <span
    aria-hidden="true"
    className={`flex h-16 min-w-0 items-center gap-2 overflow-hidden px-1 ${isPlaying ? 'voice-wave' : ''}`}
  >
    {Array.from({ length: bars }, (_, index) => (
      <span
        key={index}
        className="w-2 shrink-0 rounded-full bg-current"
        style={{ height: barHeight(index, bars), animationDelay: `${(-2 * CYCLE_MS * index) / bars}ms` }}
      />
    ))}
  </span>
);
