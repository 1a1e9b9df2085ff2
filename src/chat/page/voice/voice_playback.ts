import { makeAutoObservable, reaction } from 'mobx';
import type { LocalFile } from '@/platform/files';
import { showWarningToast } from '@/ui_kit/overlays/toasts';
import { youthMode } from '@/youth_mode/youth_mode';

/** The one voice message that can be heard at a time. */
class VoicePlayback {
  /** Of the message that is playing. */
  playingId: string | undefined;
  private player: HTMLAudioElement | undefined;

  constructor() {
    makeAutoObservable<VoicePlayback, 'player'>(this, { player: false }, { autoBind: true });
    reaction(
      () => youthMode.isLocked,
      (isLocked) => isLocked && this.stop(),
    );
  }

  /** Plays a message from its beginning, or stops it when it is playing. */
  async toggle(messageId: string, file: LocalFile) {
    const wasPlaying = this.playingId === messageId;
    this.stop();
    if (wasPlaying) return;
    this.playingId = messageId;
    this.player ??= new Audio();
    this.player.onended = this.stop;
    this.player.src = file.address;
    try {
      await this.player.play();
    } catch (error) {
      // Another message, or a stop, came before this one could be heard.
      if (this.playingId !== messageId || (error as Error).name === 'AbortError') return;
      this.stop();
      showWarningToast('语音播放失败，请重试');
    }
  }

  /** Pages call this when they close. */
  stop() {
    this.player?.pause();
    this.playingId = undefined;
  }
}

export const voicePlayback = new VoicePlayback();
