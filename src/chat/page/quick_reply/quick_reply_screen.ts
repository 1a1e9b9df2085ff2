import type { ScreenScope } from '@/ui_kit/screen_model';
import type { ChatConversation } from '../../service/conversations/conversation';
import { OpenConversationState } from '../../service/open_conversation/open_conversation';
import { ChatInput } from '../input/chat_input';
import { MessageListModel } from '../message_list/message_list_model';
import { MessageRows } from '../message_list/message_rows';
import { rowActions } from '../row_actions';
import { voicePlayback } from '../voice/voice_playback';

/** A chat in a sheet, to answer without leaving the page below. */
export class QuickReplyScreen {
  readonly chat: OpenConversationState;
  readonly list: MessageListModel;
  readonly rows: MessageRows;
  readonly input: ChatInput;

  constructor(scope: ScreenScope, conversation: ChatConversation) {
    this.chat = new OpenConversationState(scope, conversation);
    this.list = new MessageListModel(scope, this.chat, conversation);
    this.input = new ChatInput(scope, this.chat);
    this.rows = new MessageRows(scope, this.chat, rowActions(this));
    scope.own(voicePlayback.stop);
  }

  load() {
    return this.list.load();
  }
}
