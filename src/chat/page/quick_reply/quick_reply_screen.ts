import type { ChatConversation } from '@/chat_service/conversations/conversation';
import { OpenConversationState } from '@/chat_service/open_conversation/open_conversation';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { GroupState } from '../chat_page/group_state';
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
  readonly group: GroupState | undefined;

  constructor(scope: ScreenScope, conversation: ChatConversation) {
    const { type, targetId } = conversation;
    this.chat = new OpenConversationState(scope, conversation);
    if (type === 'group') this.group = new GroupState(scope, targetId);
    this.list = new MessageListModel(scope, this.chat, conversation);
    this.input = new ChatInput(scope, this.chat);
    this.rows = new MessageRows(scope, this.chat, rowActions(this));
    scope.own(voicePlayback.stop);
  }

  load() {
    this.group?.load();
    return this.list.load();
  }
}
