/*
 * Answers weather requests with a made-up forecast and serves the matching pictures, both open to
 * callers without a session. The texts and temperatures are fixed, while the update time and the
 * weekdays follow the world's clock, so moving that clock moves the forecast.
 */
import { resolve } from 'node:path';
import { serveFile } from '../files';
import { anyone, type Routes } from '../routes';
import { dayText, timeText, type World } from '../world';

/* Simulates an external weather service, without session and response envelope. */

export const weatherKey = '5f1c2f0e-8a3b-4d55-9d1e-2b7c6a904f18';

const pictures = resolve(import.meta.dirname, '../world/weather');

/**
 * The key is part of the path, and a wrong one gets status 403. A picture that is not found gets
 * 404.
 */
export const weatherRoutes: Routes = {
  'GET /api/weather/:key': anyone(({ world, param }) =>
    param('key') === weatherKey
      ? Response.json({ success: true, results: blocks(world) })
      : Response.json({ success: false }, { status: 403 }),
  ),

  'GET /widget2/assets/img/chameleon/56/:file': anyone(
    async ({ param }) =>
      (await serveFile(pictures, `/${param('file')}`)) ?? new Response('Not found', { status: 404 }),
  ),
};

const day = 86_400_000;
/**
 * Starts with Sunday, because `getUTCDay` returns 0 for it.
 */
const weekdays = ['周日', '周一', '周二', '周三', '周四', '周五', '周六'];
/**
 * One row per day, starting today. The first row repeats the figures of the main block (code 4,
 * 12° and 5°), so change both together.
 */
const coming: [code: number, high: number, low: number][] = [
  [4, 12, 5],
  [9, 10, 4],
  [13, 8, 3],
  [13, 7, 2],
  [22, 3, -2],
  [0, 6, -3],
  [0, 9, 0],
  [5, 11, 3],
  [9, 12, 5],
  [10, 10, 6],
];

const indices = [
  ['穿衣指数', '较冷'],
  ['紫外线指数', '弱'],
  ['运动指数', '较适宜'],
  ['洗车指数', '不宜'],
  ['感冒指数', '易发'],
  ['旅游指数', '适宜'],
] as const;

/**
 * Built anew for each request, since it reads the clock.
 */
const blocks = (world: World) => [
  {
    UIType: 'main',
    data: [
      {
        location: '杭州市 西湖区',
        updateAt: `${timeText(world.now()).slice(11, 16)} 更新`,
        text: '多云',
        code: { now: '4' },
        temperature: '9°',
        today: { high: '12°', low: '5°' },
        sun: { rise: '06:54', set: '17:06' },
        suggestion: '早晚温差大，开黑到深夜记得添件外套。',
        alarms: [
          {
            title: '杭州市气象台发布大风蓝色预警',
            description: '预计明天白天有 6 级以上阵风，请注意防范。',
            level: '大风蓝色',
          },
        ],
      },
    ],
  },
  {
    UIType: 'chart',
    data: coming.map(([code, high, low], index) => ({
      xAxis: index ? weekdayOf(world.now() + index * day) : '今天',
      yAxis: [{ data: String(high) }, { data: String(low) }],
      content: { rows: [{ type: 'text' }, { type: 'icon', text: String(code) }] },
    })),
  },
  {
    UIType: 'carousel',
    data: indices.map(([header, text]) => ({
      header,
      content: [
        { type: 'icon', text: 'x' },
        { type: 'text', text },
      ],
    })),
  },
];

/**
 * A bare date is parsed as midnight UTC, so the UTC weekday is that of the day in China, whatever
 * the machine's time zone. For 2026-03-05 the index is 4, "周四".
 */
const weekdayOf = (time: number) => weekdays[new Date(dayText(time)).getUTCDay()]!;
