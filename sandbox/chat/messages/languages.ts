import { refuse } from '../../routes';
import { type World, worldPart } from '../../world';
import type { ChatCalls } from '../calls';

/** The available translations by target language. */
const dictionary = new Map(
  Object.entries<Record<string, string>>({
    en: {
      你好: 'Hello',
      晚安: 'Good night',
      今晚几点上线: 'What time are you online tonight?',
      来一局吗: 'Up for a round?',
      谢谢老板: 'Thank you, boss',
      稳一点我们能赢: 'Play it safe and we can win',
    },
    zh: {
      'good game': '打得漂亮',
      'one more round?': '再来一局？',
      'are you online tonight?': '今晚在线吗？',
      'nice shot': '好枪法',
    },
  }),
);

const normal = (text: string) =>
  text
    .trim()
    .toLowerCase()
    .replace(/[。！？，!~～]+/g, '');

function translate(text: string, to: string): string | undefined {
  const words = dictionary.get(to.startsWith('zh') ? 'zh' : to);
  const found = Object.entries(words ?? {}).find(([source]) => normal(source) === normal(text));
  return found?.[1];
}

/** The transcripts of voice messages, by file name in `world/voices`. */
const spoken = new Map(
  Object.entries({
    'short.mp3': '好的，马上来',
    'medium.mp3': '我先吃个饭，大概八点上线，你们先开一局热热手',
    'long.mp3':
      '刚才那局其实中路那一波可以不打的，等大龙刷新再集合，对面阵容拖到后期没有我们强，下一局我们试试先拿视野',
  }),
);

/** Transcripts that were set through the control path. */
export const speechIn = worldPart((_: World) => new Map<string, string>());

export const languageReads: ChatCalls = {
  translate({ texts, text }) {
    const known = texts('texts').flatMap((source) => {
      const translation = translate(source, text('to'));
      return translation ? [[source, translation]] : [];
    });
    return known.length ? Object.fromEntries(known) : refuse('No translation', 140106);
  },

  voiceToText: ({ world, text }) =>
    speechIn(world).get(text('url')) ??
    spoken.get(text('url').split('/').pop() ?? '') ??
    refuse('No text', 140008),
};
