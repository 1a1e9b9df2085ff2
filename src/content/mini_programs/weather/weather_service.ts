/*
 * Fetches the weather and keeps the last snapshot in memory. `load` returns that copy or calls
 * `fetch`, which runs `fetchWeather` as an API task; the HTTP answer is parsed there and turned
 * into a snapshot.
 */
import { configAddress, configText } from '@/core/config/runtime_config';
import { runApiTask } from '@/core/network';
import { transmit } from '@/core/network/transport';
import { FormatError } from '@/core/values/errors';
import { singleFlight } from '@/core/values/tasks';
import { readWeatherSnapshot, type WeatherSnapshot } from './weather_snapshot';

const MAX_AGE_MS = 5 * 60_000;
const TIMEOUT = 15_000;

/** Calls the external weather service, which uses neither the session nor the response envelope. */
class WeatherService {
  latest: WeatherSnapshot | undefined;

  /** Cached for five minutes, unless `force` is true. */
  async load(force = false): Promise<WeatherSnapshot> {
    // A snapshot that is exactly 300,000 ms old is already stale.
    const isFresh = this.latest && Date.now() - this.latest.fetchedAt < MAX_AGE_MS;
    return isFresh && !force ? this.latest! : this.fetch();
  }

  private readonly fetch = singleFlight(async () => {
    // Assigned only after success, so a failed request leaves the previous snapshot for the page
    // to show.
    this.latest = await runApiTask('获取天气', fetchWeather);
    return this.latest;
  });
}

export const weatherService = new WeatherService();

async function fetchWeather(): Promise<WeatherSnapshot> {
  const key = encodeURIComponent(configText('weatherKey'));
  const answer = await transmit({
    method: 'GET',
    url: `${configAddress('weatherOrigin')}/api/weather/${key}?unit=c&language=zh-Hans&detected=zh-cn`,
    headers: { Accept: 'application/json' },
    timeout: TIMEOUT,
  });
  if (answer.status !== 200) throw new FormatError('天气服务暂时不可用');
  return readWeatherSnapshot(jsonOf(answer.text));
}

function jsonOf(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    // Undefined is not a JSON object, so `readWeatherSnapshot` reports malformed text as a format
    // error.
    return undefined;
  }
}

export const conditionPictureUrl = (code: string) =>
  `${configAddress('weatherIconOrigin')}/widget2/assets/img/chameleon/56/${encodeURIComponent(code)}.svg`;
