import { afterEach, expect, test, vi } from 'vitest';
import { connectSandbox } from '@/core/testing';
import { ScreenScope } from '@/ui_kit/screen_model';
import { WeatherScreen } from './weather_page';
import { weatherService } from './weather_service';
import { readWeatherSnapshot } from './weather_snapshot';
import {
  formatDayTemperature,
  formatHighLow,
  indexRating,
  leadingNumber,
  withDegreeSign,
} from './weather_texts';

afterEach(() => vi.restoreAllMocks());

test('the last weather stays after a failure, and is cached for five minutes', async () => {
  const sandbox = await connectSandbox();
  const screen = new WeatherScreen(new ScreenScope());
  await Promise.all([screen.load(), weatherService.load()]);
  expect(screen.weather).toMatchObject({
    now: { location: '杭州市 西湖区', temperature: '9', conditionCode: '4' },
    indices: { 1: { header: '紫外线指数', text: '弱' } },
  });
  expect(screen.weather?.days[4]).toMatchObject({ iconCode: '22', high: '3', low: '-2' });
  await sandbox.stop();
  await screen.load();
  expect(screen.failure).toBeUndefined();
  await screen.refresh();
  expect([screen.weather?.now.temperature, screen.failure]).toEqual(['9', '更新失败，已保留上次天气']);
});

test.each([
  [[], '天气数据格式异常'],
  [{ success: 'true' }, '天气服务暂时不可用'],
  [{ success: true, results: [] }, '天气数据为空'],
  [{ success: true, results: [{ UIType: 'chart', data: [] }] }, '天气实况数据缺失'],
])('%j is refused as weather data', (body, message) => {
  expect(() => readWeatherSnapshot(body)).toThrow(message);
});

test('temperatures and ratings are read from free text', () => {
  expect(['25', ' -3.5 ', '25℃', '晴', ''].map(withDegreeSign)).toEqual(['25°', '-3.5°', '25℃', '晴', '']);
  const day = { label: '', iconCode: '' };
  expect([
    formatDayTemperature({ ...day, high: '8', low: '8' }),
    formatDayTemperature({ ...day, high: '8', low: '' }),
    formatDayTemperature({ ...day, high: '8', low: '-2' }),
    formatHighLow('', '3'),
  ]).toEqual(['8°', '8°', '8°/-2°', '— / 3']);
  expect(['最高 25.5℃', '晴'].map(leadingNumber)).toEqual([25.5, 0]);
  expect(['较差', '较适宜', '弱', '易发'].map(indexRating)).toEqual([1, 3, 1, 2]);
});
