import { makeAutoObservable } from 'mobx';
import { showSuccessToast } from '@/ui_kit/overlays/toasts';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { type ChatBackgroundPreset, fetchChatBackgroundPresets } from './background_presets';
import { chatBackgroundStore } from './chat_background_store';

/** Chooses the background of one chat or the default for all chats. */
export class ChatBackgroundScreen {
  presets: readonly ChatBackgroundPreset[] = [];
  /** True if the next picture becomes the default for all chats. */
  isPickingGlobal = false;

  constructor(
    readonly scope: ScreenScope,
    private readonly conversationId: string,
  ) {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  load() {
    chatBackgroundStore.loadChatBackgrounds();
    return this.scope.latest('presets', fetchChatBackgroundPresets, (presets) => {
      this.presets = presets;
    });
  }

  get mode() {
    return chatBackgroundStore.choiceFor(this.conversationId).mode;
  }

  get globalUrl() {
    return chatBackgroundStore.globalUrl;
  }

  isChosen({ url }: ChatBackgroundPreset) {
    return (
      url === (this.isPickingGlobal ? this.globalUrl : chatBackgroundStore.choiceFor(this.conversationId).url)
    );
  }

  toggleGlobal() {
    this.isPickingGlobal = !this.isPickingGlobal;
  }

  choose({ url }: ChatBackgroundPreset) {
    if (this.isPickingGlobal) chatBackgroundStore.setGlobalBackground(url);
    else chatBackgroundStore.setConversationBackground(this.conversationId, url);
    showSuccessToast(this.isPickingGlobal ? '已设为全局默认背景' : '已应用聊天背景');
  }

  followDefault() {
    chatBackgroundStore.followDefaultBackground(this.conversationId);
    showSuccessToast('已跟随默认背景');
  }

  showNone() {
    chatBackgroundStore.setConversationBackground(this.conversationId);
    showSuccessToast('已设为无背景');
  }

  clearGlobal() {
    chatBackgroundStore.setGlobalBackground();
    showSuccessToast('已清除全局背景');
  }
}
