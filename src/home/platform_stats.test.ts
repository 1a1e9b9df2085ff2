import { afterEach, beforeEach, expect, test } from 'vitest';
import { connectSandbox } from '@/core/testing';
import type { Sandbox } from '../../sandbox/server';
import { PlatformStatsService } from './platform_stats';

let sandbox: Sandbox;
beforeEach(async () => {
  localStorage.clear();
  sandbox = await connectSandbox();
});
afterEach(() => sandbox.stop());

test('the figures of the last run show at once', async () => {
  const last = await new PlatformStatsService().refresh();
  expect(last.completedCount).toBe('3.2万');
  expect(new PlatformStatsService().current).toEqual(last);
});

test('a failed refresh reports the error and keeps the figures', async () => {
  const service = new PlatformStatsService();
  const figures = await service.refresh();
  sandbox.control.refuse({ path: '/app/providers/list-display' });
  await expect(service.refresh()).rejects.toThrow('获取大神列表展示配置失败');
  expect(service.current).toBe(figures);
});
