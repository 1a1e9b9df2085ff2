import type { ChatMessage } from '@/chat_service/messages/chat_message';
import { type Sticker, stickerPayload } from '@/chat_service/messages/payloads/gifts_and_stickers';
import type { OpenConversationState } from '@/chat_service/open_conversation/open_conversation';
import { outbox } from '@/chat_service/sending/outbox';
import { unsentMessages } from '@/chat_service/sending/unsent_messages';
import { activeAccountId } from '@/core/session/active_account';
import { mediaCache } from '@/core/storage/media_cache';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { openMemberPicker } from '../mentions/member_picker';
import type { MentionTarget } from '../mentions/mention_target';
import { type AttachmentSource, pickAttachments } from '../sending/pick_attachments';
import type { PickedMedia } from '../sending/prepare_media';
import { type Outgoing, sendFiles, sendMessage } from '../sending/send_message';
import { askForMicrophone, VoiceRecorder } from '../voice/voice_recorder';
import { Composer } from './composer';
import { type InputPanel, InputPanels } from './input_panels';

/**
 * The input bar of a chat with its panels, shown by `ChatInputBar`. The message list calls `panels.close` when it
 * is tapped.
 */
export class ChatInput {
  readonly composer: Composer;
  readonly panels: InputPanels;
  readonly recorder: VoiceRecorder;

  constructor(
    private readonly scope: ScreenScope,
    readonly chat: OpenConversationState,
  ) {
    this.panels = new InputPanels(scope);
    this.composer = new Composer(scope, chat, (place) => void this.pickMention(place));
    this.recorder = new VoiceRecorder(
      scope,
      (clip) => void sendMessage(chat.target, { kind: 'voice', ...clip }),
    );
  }

  get isGroup() {
    return this.chat.target.type === 'group';
  }

  sendText = async () => {
    const written = this.composer.take();
    if (!written) return;
    const { text, atUserIds, quoted } = written;
    // A refused text returned to the input. Once it is sent from there, its failed copy is removed.
    const refused = unsentMessages.in(this.chat.id).filter(({ status }) => status === 'failed');
    for (const message of refused) if (message.text === text) outbox.delete(message);
    await sendMessage(this.chat.target, { kind: 'text', text, atUserIds }, quoted);
  };

  /** Resends a refused message, and removes its text from the input, where it had returned. */
  resend = (message: ChatMessage) => {
    if (this.composer.draft.text === message.text) this.composer.take();
    outbox.resend(message);
  };

  /** Sends what needs no typing, such as a sticker. It answers the quoted message, if there is one. */
  sendAtOnce = (content: Outgoing) => sendMessage(this.chat.target, content, this.composer.takeQuoted());

  sendSticker = (sticker: Sticker) =>
    void this.sendAtOnce({ kind: 'custom', payload: stickerPayload(sticker) });

  /** Sends a phrase followed by its pictures, or nothing if a picture fails to load. */
  sendPhrase = async (text: string, pictures: readonly string[]) => {
    const accountId = activeAccountId();
    const quoted = text ? this.composer.takeQuoted() : undefined;
    const files = await this.scope.act(`phrase:${pictures}`, () => fetchPictures(pictures));
    if (!files) {
      this.composer.replyTarget ??= quoted;
      return;
    }
    // Another user may have signed in while the pictures were loading.
    if (accountId !== activeAccountId()) return;
    if (text) await sendMessage(this.chat.target, { kind: 'text', text }, quoted);
    await sendFiles(this.chat.target, files);
  };

  /** Lets the user pick files or take a picture, and sends them. */
  async attach(source: AttachmentSource) {
    this.composer.typing.set(false);
    const picked = await pickAttachments(this.scope, source);
    if (!picked.length) return;
    this.panels.close();
    await sendFiles(this.chat.target, picked);
  }

  toggle = (panel: InputPanel) => {
    this.composer.typing.set(false);
    this.panels.toggle(panel);
  };

  toggleVoice = async () => {
    this.composer.typing.set(false);
    if (this.panels.isVoice) return this.panels.showKeyboard();
    const isAllowed = await askForMicrophone('未获得麦克风权限，无法发送语音');
    if (isAllowed && this.scope.isOpen) this.panels.showVoice();
  };

  /** Quotes a message in the next one. */
  reply(message: ChatMessage) {
    this.composer.replyTarget = message;
    this.panels.showKeyboard();
  }

  /** Inserts a recalled text or a phrase into the input. */
  fill = (text: string, atUserIds?: readonly string[]) => {
    this.composer.fill(text, atUserIds);
    this.panels.showKeyboard();
  };

  mention(target: MentionTarget, atIndex?: number) {
    this.composer.mention(target, atIndex);
    this.panels.showKeyboard();
  }

  /** `atIndex` is the position of the typed "@". */
  pickMention = async (atIndex?: number) => {
    this.composer.typing.set(false);
    const { targetId: groupId } = this.chat.target;
    const chosen = await openMemberPicker({ title: '提醒谁', groupId, allowEveryone: true });
    if (chosen) this.mention(chosen, atIndex);
    else if (atIndex !== undefined) this.panels.showKeyboard();
  };
}

const fetchPictures = (urls: readonly string[]) =>
  Promise.all(
    urls.map(
      async (url): Promise<PickedMedia> => ({
        kind: 'image',
        file: await mediaCache.fetchCachedMedia({ url, namespace: 'quick_phrase_image' }),
      }),
    ),
  );
