import { backendNow } from '@/core/values/backend_time';
import { newRequestId } from '@/core/values/keys';
import type { ChatClient } from './client';
import { type ChatAnswer, type ChatElem, type Message, messageStates } from './records';
import { pictureLimit, requireFile, UploadError } from './uploads';

/** Creates messages for sending. Files are checked here, so that a missing one is reported at once. */
export const newMessageCalls = (client: ChatClient) => {
  const create = async (content: ChatElem, extra: Partial<Message> = {}): Promise<ChatAnswer<Message>> => ({
    code: 0,
    desc: '',
    data: blankMessage(client, content, extra),
  });

  const createWithFiles = async (content: ChatElem, ...files: Promise<unknown>[]) => {
    try {
      await Promise.all(files);
      return await create(content);
    } catch (error) {
      if (!(error instanceof UploadError)) throw error;
      return { code: error.code, desc: error.message };
    }
  };

  return {
    createText: (text: string) => create({ elemType: 1, elem: { text } }),

    createTextAt: (text: string, userIds: string[]) =>
      create({ elemType: 1, elem: { text } }, { atUserIds: userIds }),

    createCustom: (data: string, desc: string) => create({ elemType: 2, elem: { data, desc } }),

    createImage: (path: string) =>
      createWithFiles({ elemType: 3, elem: { path, id: '', images: [] } }, requireFile(path, pictureLimit)),

    createSound: (path: string, seconds: number) =>
      createWithFiles(
        { elemType: 4, elem: { path, id: '', url: '', duration: seconds } },
        requireFile(path, pictureLimit),
      ),

    async createFile(path: string, name: string) {
      const file = requireFile(path);
      const size = await file.then((found) => found.size).catch(() => 0);
      return createWithFiles({ elemType: 6, elem: { path, id: '', url: '', name, size } }, file);
    },

    createVideo: (path: string, seconds: number, snapshotPath: string) =>
      createWithFiles(
        {
          elemType: 5,
          elem: {
            path,
            id: '',
            url: '',
            size: 0,
            duration: seconds,
            snapshotPath,
            snapshotUrl: '',
            snapshotWidth: 0,
            snapshotHeight: 0,
          },
        },
        requireFile(path),
        requireFile(snapshotPath),
      ),

    /** Copies the content. Files are not uploaded again. */
    createForward: ({ elemType, elem }: Message) => create({ elemType, elem } as ChatElem),
  };
};

function blankMessage(client: ChatClient, content: ChatElem, extra: Partial<Message>): Message {
  return {
    // Random, so that nobody can take the id before the message is sent.
    msgId: newRequestId(),
    conversationId: '',
    userId: '',
    groupId: '',
    sender: client.userId,
    nickname: '',
    friendRemark: '',
    nameCard: '',
    faceUrl: '',
    seq: '',
    random: 0,
    serverTime: 0,
    clientTime: Math.floor(backendNow() / 1000),
    status: messageStates.sending,
    uiStatus: messageStates.sending,
    isSelf: true,
    isRead: false,
    isPeerRead: false,
    needReadReceipt: false,
    localCustomData: '',
    cloudCustomData: '',
    revokerId: '',
    revokerName: '',
    atUserIds: [],
    excludedFromLast: false,
    excludedFromUnread: false,
    progress: 0,
    ...content,
    ...extra,
  } as Message;
}
