import { expect, test } from 'vitest';
import { connectivity } from '@/platform/connectivity';
import { FormatError } from '../values/errors';
import { textOf } from '../values/readers';
import { ApiError, readApiEnvelope, runApiTask } from '.';
import { toApiError } from './api_error';
import { readPagedRows } from './envelope';

const readData = (body: unknown) => readApiEnvelope('获取功能开关失败', (data) => data, body);
const readNames = (body: unknown) => readPagedRows('加载失败', ({ name }) => textOf(name), body);

test('an envelope gives its data, or an error that a screen can show', () => {
  expect(readData({ code: '200', msg: ' 好 ', data: 7 })).toEqual({ msg: '好', data: 7 });
  const refusals: [unknown, string, number?][] = [
    [{ data: 7 }, '获取功能开关失败', -1],
    [{ code: 8582, msg: ' 余额不足 ' }, '余额不足', 8582],
    [{ code: 500, msg: '' }, '获取功能开关失败', 500],
    ['<html>', '获取功能开关失败', undefined],
  ];
  for (const [body, message, code] of refusals) {
    expect(() => readData(body)).toThrow(expect.objectContaining({ message, code }));
  }
  const failToRead = () => {
    throw new FormatError('乱');
  };
  expect(() => readApiEnvelope('登录失败', failToRead, { code: 0 })).toThrow('登录失败：data 格式异常');
});

test('a page of rows may be flat or inside data, and one invalid row fails it', () => {
  const rows = [{ name: '甲' }, { name: '乙' }];
  expect(readNames({ code: '200', rows, total: '15' })).toEqual({ rows: ['甲', '乙'], total: 15 });
  expect(readNames({ code: 0, data: { rows } })).toEqual({ rows: ['甲', '乙'], total: 2 });
  const refusals: [object, string][] = [
    [{ code: 0, rows: null, data: { rows } }, '加载失败：rows 格式异常'],
    [{ code: 0, data: '无' }, '加载失败：分页 data 格式异常'],
    [{ code: 0, rows: [{ name: '甲' }, 3] }, '加载失败：rows 包含无效数据'],
    [{ code: 0, rows, total: -1 }, '加载失败：total 格式异常'],
    [{ code: 500, msg: '稍等' }, '稍等'],
  ];
  for (const [body, message] of refusals) expect(() => readNames(body)).toThrow(message);
});

test('errors carry the description of the innermost task', async () => {
  const failures: [unknown, string][] = [
    [new DOMException('', 'TimeoutError'), '上传超时，请稍后重试'],
    [new DOMException('', 'AbortError'), '上传已取消'],
    [new DOMException('', 'NetworkError'), '服务暂时不可用，请稍后重试'],
    [new FormatError('资源编号无效'), '资源编号无效'],
    [new TypeError('x is undefined'), '上传失败，请稍后重试'],
  ];
  for (const [failure, message] of failures) expect(toApiError(failure, '上传')).toMatchObject({ message });

  const inner = () => runApiTask('上传', () => Promise.reject(new DOMException('', 'TimeoutError')));
  await expect(runApiTask('保存资料', inner)).rejects.toThrow('上传超时，请稍后重试');

  connectivity.kinds = ['none'];
  expect(toApiError(new DOMException('', 'NetworkError'), '上传')).toEqual(new ApiError('设备网络未连接'));
});
