import { type Account, accountsIn } from '../accounts';
import { seedId } from '../seed_ids';
import { worldPart } from '../world';

/** A post of the community. */
export interface Moment {
  id: string;
  author: Account;
  content: string;
  /** Files of `world/`. */
  pictures: string[];
  video?: string;
  createdAt: number;
}

const seeds: (Pick<Moment, 'content'> & Partial<Moment> & { name: string })[] = [
  {
    name: '南枝',
    content: '晋级赛三连胜，今晚的风都是甜的',
    pictures: ['pictures/star-victory.webp', 'pictures/star-lobby.webp', 'pictures/milk-tea.webp'],
  },
  { name: '南枝', content: '新耳机到了，听得见对面打野的心跳', pictures: ['pictures/headset.webp'] },
  { name: '南枝', content: '周末通宵的车还有两个位置，带好零食，早来早开，迟到的请大家喝奶茶。' },
  { name: '南枝', content: '', pictures: ['pictures/desk-night.webp'] },
  {
    name: '小满',
    content: '雪原第一名，跳点地图放这里了',
    pictures: ['pictures/snow-first.webp', 'pictures/snow-map.webp'],
  },
  { name: '小满', content: '坐最慢的车，看最长的海', video: 'videos/train' },
  { name: '墨白', content: '下雨天适合复盘。', pictures: ['pictures/rain-cafe.webp'] },
];

/** The latest first. */
export const momentsIn = worldPart((world): Moment[] =>
  seeds.map(({ name, pictures = [], ...seed }, index) => ({
    ...seed,
    id: seedId('moment', index),
    author: accountsIn(world).named(name),
    pictures,
    createdAt: world.now() - (index + 1) * 7 * 3600_000,
  })),
);
