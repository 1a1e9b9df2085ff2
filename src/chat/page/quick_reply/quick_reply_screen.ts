import type { ChatConversation } from '@/chat_service/conversations/conversation';
import { OpenConversationState } from '@/chat_service/open_conversation/open_conversation';
import { receivesBuyers } from '@/core/session/account_roles';
import { receiveOnOpening } from '@/orders/quotes/awaiting_reception';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { GroupState } from '../chat_page/group_state';
import { PeerState } from '../chat_page/peer_state';
import { ChatInput } from '../input/chat_input';
import { MessageListModel } from '../message_list/message_list_model';
import { MessageRows } from '../message_list/message_rows';
import { rowActions } from '../row_actions';
import { voicePlayback } from '../voice/voice_playback';

/** A chat in a sheet, for replying without leaving the page. */
export class QuickReplyScreen {
  readonly chat: OpenConversationState;
  readonly list: MessageListModel;
  readonly rows: MessageRows;
  readonly input: ChatInput;
  readonly group: GroupState | undefined;
  readonly peer: PeerState | undefined;

  constructor(
    private readonly scope: ScreenScope,
    private readonly conversation: ChatConversation,
  ) {
    const { type, targetId } = conversation;
    this.chat = new OpenConversationState(scope, conversation);
    if (type === 'group') this.group = new GroupState(scope, this.chat);
    else this.peer = new PeerState(scope, targetId);
    this.list = new MessageListModel(scope, this.chat, conversation);
    this.input = new ChatInput(scope, this.chat);
    this.rows = new MessageRows(scope, this.chat, rowActions(this));
    voicePlayback.stopWith(scope);
  }

  load() {
    this.group?.load();
    this.peer?.load();
    if (!this.group) void this.scope.latest('reception', this.receive);
    return this.list.load();
  }

  /** A reply here also counts as receiving a waiting buyer. */
  private readonly receive = async () => {
    if (await receivesBuyers()) await receiveOnOpening(this.conversation.targetId);
  };
}
