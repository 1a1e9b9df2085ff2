/*
 * Renders one chat row for each entry of a fixed list of partial messages, followed by a notice
 * pill and a keyword highlight. The entries hold only the fields that set them apart, and
 * sampleMessage turns each into the message that the row receives. Taps go to stub actions that
 * mostly show a toast naming the action, while the menu action opens the real message menu.
 * Position in the list matters, because ids, the highlighted row and the playing row depend on it.
 */
import { showMessageMenu } from '@/chat/page/message_actions/message_menu';
import { offeredActions } from '@/chat/page/message_actions/offered_actions';
import { ChatMessageRow, type MessageRowActions } from '@/chat/page/message_row/chat_message_row';
import { KeywordHighlightText } from '@/chat/page/message_row/keyword_highlight_text';
import { ChatNoticePill } from '@/chat/page/message_row/notice_pill';
import { sampleMessage } from '@/chat/page/testing';
import type { ChatMessage } from '@/chat_service/messages/chat_message';
import { emojiCodes, emojiToken } from '@/ui_kit/inputs/emoji_set';
import { showInfoToast } from '@/ui_kit/overlays/toasts';
import lake from '../../sandbox/world/covers/lake.webp';
import match from '../../sandbox/world/pictures/ball-match.webp';

const here = (path: string) => new URL(path, location.href).href;
/**
 * The exclamation mark only quiets the type checker, so the emoji list must have a first entry
 * when this module loads.
 */
const smile = emojiToken(emojiCodes[0]!);
/**
 * Wraps card data in the envelope shared by the custom messages, with version 1 and the type
 * beside the data. The result is a plain partial message, so samples can spread it and add isSelf
 * or text next to the payload.
 */
const card = (type: string, data: object): Partial<ChatMessage> => ({
  kind: 'custom',
  payload: { type, ver: 1, data },
});
/**
 * The const assertion keeps kind as the literal 'image' instead of widening it to string. Samples
 * reuse the object by spreading it first and overriding after: width 100 and height 1000 turn the
 * 16:9 picture into a 1:10 one with the same address.
 */
const picture = {
  kind: 'image',
  url: here(match),
  width: 1600,
  height: 900,
} as const;
/**
 * Spread into a sample to place it in a group conversation; samples without it take whatever
 * conversation sampleMessage gives them.
 */
const group = { conversationId: 'group_1' };

/**
 * Add new entries at the end, since the rendering below picks out two samples by index. The file
 * sizes cover three magnitudes: 2,516,582 bytes is about 2.4 MiB, 19,046 bytes is about 18.6 KiB,
 * and 900 bytes stays below one KiB. Sending samples carry a progress value in some cases and
 * leave it out in others, so both forms get drawn.
 */
const samples: Partial<ChatMessage>[] = [
  { text: `晚上好，双排还是三排？${smile}` },
  { text: '双排，我补位，你玩中路', isSelf: true, isRead: true },
  { text: '好', isSelf: true },
  { text: `${smile}${smile}${smile}` },
  { text: '打野的节奏很关键，前三分钟先刷完自己的半区，再去中路帮一次，之后就可以稳稳地控住第一条龙了。' },
  { text: '这一句刚好写满一行所以时间在下面吗', isSelf: true, status: 'sending' },
  { text: '这条没发出去', isSelf: true, status: 'failed' },
  { text: 'See you at eight!', translatedText: '八点见！' },
  picture,
  { ...picture, width: 100, height: 1000, isSelf: true },
  { kind: 'image', isSelf: true, status: 'sending' },
  { kind: 'video', previewUrl: here(lake), width: 1280, height: 720, duration: 47 },
  { kind: 'video', isSelf: true, duration: 125, status: 'sending', progress: 40 },
  { kind: 'voice', duration: 12 },
  { kind: 'voice', duration: 60, isSelf: true, isRead: true },
  { kind: 'voice', duration: 35, voiceText: '第二波兵线别急着推，等我绕后' },
  { kind: 'file', fileName: '中路走位复盘.pdf', fileSize: 2_516_582 },
  { kind: 'file', fileName: '周末车队名单.xlsx', fileSize: 19_046, isSelf: true, isRead: true },
  {
    kind: 'file',
    fileName: '一个名字特别长的文件所以要分成两行来显示才行.zip',
    fileSize: 900,
    isSelf: true,
    status: 'sending',
    progress: 30,
  },
  {
    kind: 'merger',
    text: '与阿野的聊天记录',
    mergedAbstracts: ['阿野：周六晚上有空', '我：那就八点开始'],
    isSelf: true,
  },
  { kind: 'face' },
  {
    text: '这局太稳了，再来三把',
    isSelf: true,
    replySenderName: '南枝',
    replyPreview: '上一把的战绩，给你看看',
  },
  { text: '就是这张', replySenderName: '阿星', replyPreview: '[图片]' },
  card('px_card', { provider: true, userId: '2', nickname: '阿野', bio: '突破位教学，每局结束给三条建议' }),
  { ...card('px_card', { provider: true, userId: '2' }), isSelf: true, isRead: true },
  card('px_moment', {
    momentId: '1',
    authorName: '南枝',
    content: '昨晚五连胜的最后一波团，剪了个慢放，快来看。',
    mediaKind: '2',
    mediaCount: 1,
    coverUrl: here(lake),
    gameId: '1',
    gameName: '星陨纪元',
  }),
  card('px_order_progress', {
    orderId: '1',
    orderNo: 'SO240614204816',
    status: 'IN_SERVICE',
    title: '大神已开始服务',
    content: '双排开黑 · 3 局，祝你玩得开心',
  }),
  card('px_order_progress', { orderId: '1', status: 'DISPUTE', title: '买家发起了纠纷' }),
  card('px_order_quote', {
    quoteId: '1',
    quoteNo: 'Q20260001',
    title: '王者冲刺陪练',
    issuerType: 'PROVIDER',
    content: '三局两胜，带复盘',
    amount: '88.00',
    zoneName: '星海一区',
  }),
  card('px_order_split', {
    orderId: '1',
    slotNo: 1,
    percent: '40',
    title: '王者冲刺陪练',
    gameName: '星陨纪元',
    ownerName: '阿野',
    estimate: '35.20',
  }),
  { ...card('px_gift', { giftName: '璀璨王冠', giftId: 1 }), isSelf: true, isRead: true },
  card('px_gift', { giftName: '璀璨王冠', giftId: 1, senderName: '南枝' }),
  card('px_sticker', { assetId: 1, url: here(`/assets/emoji_default/72-72/${emojiCodes[3]}.png`) }),
  { ...card('px_red_packet', {}), text: '[红包] 恭喜发财' },
  { text: '大家今晚都在吗', ...group },
  { text: '八点准时开', ...group, isSelf: true, readCount: 3, unreadCount: 2 },
  { text: '发错了', isSelf: true, status: 'revoked' },
  { text: '阿野 加入了群聊', kind: 'system', ...group },
];

/**
 * Builds a handler that ignores the arguments a row passes and shows the fixed text; void drops
 * the toast's result, so the handler returns nothing.
 */
const say = (text: string) => () => void showInfoToast(text);
const actions: MessageRowActions = {
  open: say('打开'),
  // The items are passed as a function, so offeredActions runs when the menu asks for them and not
  // before. The bubble is handed on unchanged for the menu to work with.
  openMenu: (message, bubble) => void showMessageMenu({ items: () => offeredActions(message), bubble }),
  openQuoted: say('原消息'),
  openSender: say('个人主页'),
  mentionSender: say('@'),
  showReaders: say('已读'),
  retry: say('重试'),
  reEdit: say('重新编辑'),
  convertVoice: say('转文字'),
};

/**
 * The name doubles as the id, so names in this list have to stay distinct.
 */
const readers = ['南枝', '阿野', '思语'].map((name) => ({ id: name, name, avatar: undefined }));

/** All types of messages in all states. */
export default function Messages() {
  // The sample is spread after the id, so an entry with an id of its own would replace the index.
  // Index 4 is the long text about the first three minutes and gets the highlight; index 15 is the
  // 35-second voice message with a transcript and is shown as playing. Inserting a sample before
  // either one moves the mark to a different message.
  return (
    <div className="flex flex-col px-14 pb-24">
      {samples.map((sample, index) => (
        <ChatMessageRow
          key={index}
          message={sampleMessage({ id: String(index), ...sample })}
          actions={actions}
          readers={readers}
          showsReadStatus
          isHighlighted={index === 4}
          isPlaying={index === 15}
        />
      ))}
      <ChatNoticePill text="警告：请勿引导站外联系或交易，违规将被处罚" />
      <KeywordHighlightText text="xAbyab 三把" keyword="ab" className="text-12" />
    </div>
  );
}
