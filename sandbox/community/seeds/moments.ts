import { readFileSync } from 'node:fs';
import { type Account, accountsIn, isStaff } from '../../accounts';
import { gamesIn } from '../../games/games';
import { seedId } from '../../seed_ids';
import { type World, worldPart } from '../../world';
import { Likes, type Media, type Moment, type NewMoment, newMoment } from '../moments';
import { seedComments, talkUnder } from './comments';
import { gamePosts, lifePosts } from './texts';

const catalogue = JSON.parse(readFileSync(new URL('../../world/catalogue.json', import.meta.url), 'utf8'));
const sizes = new Map<string, { width: number; height: number }>(
  [...catalogue.pictures, ...catalogue.videos].map(({ file, width, height }) => [file, { width, height }]),
);

const COUNT = 420;
const minute = 60_000;

const pictureOf = (world: World, name: string): Media => {
  const file = `pictures/${name}.webp`;
  return { url: world.picture(file), coverUrl: '', isVideo: false, ...sizes.get(file)! };
};

const videoOf = (world: World, name: string): Media => {
  const file = `videos/${name}`;
  return {
    url: world.picture(`${file}.mp4`),
    coverUrl: world.picture(`${file}.webp`),
    isVideo: true,
    ...sizes.get(`${file}.mp4`)!,
  };
};

interface Seed {
  text: string;
  pictures?: string[];
  video?: string;
  /** In minutes. */
  age: number;
  game?: number;
}

/** Posts that are referenced elsewhere, in chats and on provider pages. */
const known: (Seed & { name: string })[] = [
  {
    name: '南枝',
    text: '晋级赛三连胜，今晚的风都是甜的',
    pictures: ['star-victory', 'star-lobby', 'milk-tea'],
    age: 64,
  },
  { name: '南枝', text: '新耳机到了，听得见对面打野的心跳', pictures: ['headset'], age: 840 },
  { name: '南枝', text: '周末通宵的车还有两个位置，带好零食，早来早开，迟到的请大家喝奶茶。', age: 1260 },
  { name: '南枝', text: '', pictures: ['desk-night'], age: 1680 },
  {
    name: '小满',
    text: '雪原第一名，跳点地图放这里了',
    pictures: ['snow-first', 'snow-map'],
    age: 130,
    game: 1,
  },
  { name: '小满', text: '坐最慢的车，看最长的海', video: 'train', age: 2520, game: 11 },
  { name: '墨白', text: '下雨天适合复盘。', pictures: ['rain-cafe'], age: 2940, game: 5 },
];

const evening = [
  'star-victory',
  'milk-tea',
  'desk-night',
  'headset',
  'noodles',
  'star-lobby',
  'popcorn',
  'mountain-lake',
];

export function seedMoments(world: World): Moment[] {
  const first = newMoment(world, {
    ...common(world, known.length, accountsIn(world).named('橙子'), 12),
    content: '今晚开黑小记：五连胜，两杯奶茶，一碗面。明晚八点老时间，还差一位中路。',
    gameId: gamesIn(world)[0]!.id,
    media: evening.map((name) => pictureOf(world, name)).toSpliced(4, 0, videoOf(world, 'dance')),
    featured: true,
    likes: new Likes(128),
  });
  talkUnder(world, first);
  const others = Array.from({ length: COUNT - known.length - 1 }, (_, index) =>
    seed(world, ...ordinary(world, index), known.length + 1 + index),
  );
  const moments = [
    first,
    ...known.map((one, index) => seed(world, accountsIn(world).named(one.name), one, index)),
    ...others,
  ];
  const [buyer] = accountsIn(world).demo;
  for (const index of [0, 5, 12, 20, 33])
    moments[index]!.favouriteOf.set(buyer!.id, world.now() - index * minute);
  return moments.sort((one, other) => other.createdAt - one.createdAt);
}

function common(world: World, index: number, author: Account, age: number) {
  return { id: seedId('moment', index), author, createdAt: world.now() - age * minute };
}

const written = (
  world: World,
  author: Account,
  { text, pictures = [], video, game = 0 }: Seed,
): NewMoment => ({
  author,
  content: text,
  gameId: gamesIn(world)[game]!.id,
  media: video ? [videoOf(world, video)] : pictures.map((picture) => pictureOf(world, picture)),
});

/** Creates another random post for the feed. */
export const ordinaryMoment = (world: World, index: number) => written(world, ...ordinary(world, index));

function seed(world: World, author: Account, one: Seed, index: number): Moment {
  const moment = newMoment(world, {
    ...written(world, author, one),
    ...common(world, index, author, one.age),
    featured: index % 5 === 0,
    likes: new Likes((index * 37) % 180),
  });
  moment.comments = seedComments(world, moment, index);
  return moment;
}

const writersIn = worldPart((world) =>
  accountsIn(world)
    .all()
    .filter((account) => account.avatar && !account.official && !isStaff(account))
    .slice(0, 160),
);

/** Every second post is about a game. Older posts are further apart. */
function ordinary(world: World, index: number): [author: Account, Seed] {
  const people = writersIn(world);
  // A few users write most of the posts.
  const author = people[index % 3 ? (index * 7) % 46 : (index * 13) % people.length]!;
  const posts = index % 2 ? lifePosts : gamePosts;
  const { text, gameCode, ...media } = posts[(index >> 1) % posts.length]!;
  const games = gamesIn(world);
  const game = gameCode ? games.findIndex((one) => one.gameCode === gameCode) : ((index >> 1) * 5) % 12;
  const { gameName, ranks } = games[game]!;
  const seed = {
    ...media,
    text: text.replace('{game}', gameName).replace('{rank}', ranks[index % ranks.length]!),
    age: 20 + index * 17 + index ** 2 * 2.5,
    game,
  };
  return [author, seed];
}
