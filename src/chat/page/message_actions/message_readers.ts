import { observable } from 'mobx';
import { loadReadMembers } from '@/chat_service/message_operations';
import type { ChatMessage } from '@/chat_service/messages/chat_message';
import type { ScreenScope } from '@/ui_kit/screen_model';
import type { MessageReader } from '../message_row/group_read_strip';

const SHOWN = 3;

/** The first readers of each own message in a group. */
export class MessageReaders {
  private readonly known = observable.map<string, readonly MessageReader[]>(undefined, { deep: false });
  /** The read count at the last request, by message id. */
  private readonly asked = new Map<string, number>();

  constructor(private readonly scope: ScreenScope) {}

  of = ({ id }: ChatMessage): readonly MessageReader[] | undefined => this.known.get(id);

  /** Requests the readers again only if the read count has changed. */
  refresh = async (message: ChatMessage): Promise<void> => {
    const { id, readCount } = message;
    if (readCount < 1 || this.asked.get(id) === readCount) return;
    this.asked.set(id, readCount);
    await this.scope.latest(
      `readers:${id}`,
      () => loadReadMembers(message, true, 0, SHOWN),
      ({ members }) =>
        this.known.set(
          id,
          members.map(({ userId, name, faceUrl }) => ({ id: userId, name, avatar: faceUrl })),
        ),
    );
  };
}
