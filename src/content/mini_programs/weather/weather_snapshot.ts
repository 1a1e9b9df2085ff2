/*
 * Turns the response body into a `WeatherSnapshot`. The entries of `results` become blocks with a
 * kind and rows, and each part of the snapshot comes from one kind: the current conditions from
 * "main", the days from "chart" and the ratings from "carousel". A body without success, blocks or
 * current conditions is rejected, while absent days or ratings only leave their lists empty.
 */
import { FormatError } from '@/core/values/errors';
import { readObjects } from '@/core/values/list_readers';
import { isJsonObject, type JsonObject, objectOf, textOf, textOr } from '@/core/values/readers';

export interface WeatherSnapshot {
  now: WeatherNow;
  days: readonly WeatherDay[];
  indices: readonly WeatherIndex[];
  /**
   * The device's time when the body was read, not when the weather was measured. The service
   * counts the age of its cache from it.
   */
  fetchedAt: number;
}

export interface WeatherNow {
  location: string;
  updatedAt: string;
  conditionText: string;
  conditionCode: string;
  temperature: string;
  low: string;
  high: string;
  sunrise: string;
  sunset: string;
  tip: string;
  alerts: readonly WeatherAlert[];
}

interface WeatherAlert {
  title: string;
  description: string;
  level: string;
}

export interface WeatherDay {
  label: string;
  iconCode: string;
  high: string;
  low: string;
}

/** A rating for an activity, such as "适宜" for "运动". */
export interface WeatherIndex {
  header: string;
  text: string;
}

interface Block {
  kind: string;
  rows: readonly JsonObject[];
}

/** The service returns the blocks of a web page. This extracts the weather from them. */
export function readWeatherSnapshot(body: unknown): WeatherSnapshot {
  if (!isJsonObject(body)) throw new FormatError('天气数据格式异常');
  if (body.success !== true) throw new FormatError('天气服务暂时不可用');
  const blocks = readObjects(body.results, readBlock);
  if (!blocks.length) throw new FormatError('天气数据为空');
  const rowsOf = (kind: string) => blocks.filter((block) => block.kind === kind).flatMap(({ rows }) => rows);
  const main = rowsOfLast(blocks, 'main');
  if (!main) throw new FormatError('天气实况数据缺失');
  return {
    now: readNow(main),
    days: rowsOf('chart').map(readDay),
    indices: blocks.filter(({ kind }) => kind === 'carousel').flatMap(readIndices),
    fetchedAt: Date.now(),
  };
}

/**
 * Lower-cases the kind, so that the comparisons with "main", "chart" and "carousel" ignore the
 * case of `UIType`.
 */
const readBlock = ({ UIType, data }: JsonObject): Block => ({
  kind: textOf(UIType).toLowerCase(),
  rows: readObjects(data, (row) => row),
});

/**
 * Skips blocks without rows: of three matching blocks with 1, 2 and 0 rows, the second supplies
 * its first row.
 */
const rowsOfLast = (blocks: readonly Block[], kind: string) =>
  blocks.findLast((block) => block.kind === kind && block.rows.length)?.rows[0];

function readNow(main: JsonObject): WeatherNow {
  const today = objectOf(main.today);
  const sun = objectOf(main.sun);
  return {
    location: textOr(main.location, '当前位置'),
    updatedAt: textOf(main.updateAt),
    conditionText: textOr(main.text, '未知'),
    conditionCode: textOf(objectOf(main.code).now),
    temperature: textOf(main.temperature).replaceAll('°', ''),
    low: textOf(today.low),
    high: textOf(today.high),
    sunrise: textOf(sun.rise),
    sunset: textOf(sun.set),
    tip: textOf(main.suggestion),
    alerts: readObjects(main.alarms, (alarm) => ({
      title: textOr(alarm.title, '天气预警'),
      description: textOf(alarm.description),
      level: textOf(alarm.level),
    })),
  };
}

function readDay({ xAxis, yAxis, content }: JsonObject): WeatherDay {
  // The order decides: entries "25" and "18" give a high of 25 and a low of 18, and a single entry
  // leaves the low empty.
  const [high, low] = readObjects(yAxis, ({ data }) => textOf(data));
  return { label: textOf(xAxis), iconCode: findIcon(content), high: high ?? '', low: low ?? '' };
}

/** Searches the block recursively. */
function findIcon(content: unknown): string {
  if (typeof content !== 'object' || content === null) return '';
  if (isJsonObject(content) && textOf(content.type).toLowerCase() === 'icon' && textOf(content.text)) {
    return textOf(content.text);
  }
  // `Object.values` covers arrays as well as objects. The search goes depth first, and the first
  // icon with a text wins.
  for (const part of Object.values(content)) {
    const found = findIcon(part);
    if (found) return found;
  }
  return '';
}

const INDEX_WORDS = ['指数', '紫外线', '穿衣', '运动', '洗车', '感冒', '旅游'];

/** Returns the rows if any header shows that the block contains activity ratings. */
function readIndices({ rows }: Block): WeatherIndex[] {
  // Joins the readable parts of a row: "5" with the suffix "级", followed by "弱", becomes "5级 弱".
  const indices = rows.map(({ header, content }) => ({
    header: textOf(header),
    text: readObjects(content, readPart).filter(Boolean).join(' ') || '—',
  }));
  return indices.some(({ header }) => INDEX_WORDS.some((word) => header.includes(word))) ? indices : [];
}

/**
 * Returns an empty string for icons and parts without text, which `readIndices` then filters out.
 */
const readPart = ({ type, text, suffix }: JsonObject) =>
  textOf(type).toLowerCase() !== 'icon' && textOf(text) ? textOf(text) + textOf(suffix) : '';
