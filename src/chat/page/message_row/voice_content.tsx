import { LoadingIndicator } from '@/ui_kit/basics/loading_indicator';
import PauseIcon from '~icons/ic/round-pause';
import PlayIcon from '~icons/ic/round-play-arrow';
import { VoiceWaveGlyph } from '../voice/voice_wave_glyph';

interface VoiceContentProps {
  seconds: number;
  isOwn: boolean;
  isPlaying: boolean;
  isLoading: boolean;
}

export const VoiceContent = ({ seconds, isOwn, isPlaying, isLoading }: VoiceContentProps) => {
  const Sign = isPlaying ? PauseIcon : PlayIcon;
  return (
    <span className={`flex min-w-0 items-center gap-8 ${isOwn ? '' : 'text-accent'}`}>
      {isLoading ? (
        <LoadingIndicator className="mx-3" spinning ringSize={18} strokeWidth={2} />
      ) : (
        <Sign role="img" aria-label={isPlaying ? '暂停' : '播放语音'} className="size-24 shrink-0" />
      )}
      <VoiceWaveGlyph bars={voiceBarCount(seconds)} isPlaying={isPlaying && !isLoading} />
      <span className={`ms-2 shrink-0 text-13 font-bold ${isOwn ? '' : 'text-primary'}`}>
        {isLoading ? '下载中…' : `${seconds}"`}
      </span>
    </span>
  );
};

/** 7 bars up to ten seconds, increasing to 26 for a minute. */
function voiceBarCount(seconds: number): number {
  const beyondTen = Math.min(1, Math.max(0, (seconds - 10) / 50));
  return Math.round(Math.sqrt(beyondTen) * 19 + 7);
}
