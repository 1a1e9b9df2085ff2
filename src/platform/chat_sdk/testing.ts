import type { ChatElem, Message } from './records';

/** For tests: a message of somebody else, as the gateway tells it. */
export const sentMessage = (content: ChatElem, head: Partial<Message> = {}) =>
  ({
    msgId: 'm1',
    conversationId: 'c2c_peer',
    userId: 'peer',
    groupId: '',
    sender: 'peer',
    nickname: '小夏',
    friendRemark: '',
    nameCard: '',
    faceUrl: '',
    seq: '7',
    random: 1,
    serverTime: 1000,
    clientTime: 900,
    status: 2,
    uiStatus: 2,
    isSelf: false,
    localCustomData: '',
    cloudCustomData: '',
    revokerId: '',
    revokerName: '',
    atUserIds: [],
    progress: 100,
    ...content,
    ...head,
  }) as Message;
