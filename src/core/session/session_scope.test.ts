/*
 * Drives `SessionScope` through overlapping loads, reloads, changes and session ends. `asking`
 * collects the resolvers of its requests in the order of the calls, so `answers[0]` settles the
 * first request and a test can let answers arrive in another order. What reaches `apply` shows
 * which answers counted. `notifySessionCleared` plays the end of a session, without any real
 * sign-out.
 */
import { expect, test, vi } from 'vitest';
import { accountCacheOf } from '../storage/cache_store';
import { accountCopy } from '../storage/device_copy';
import { setActiveAccount } from './active_account';
import { notifySessionCleared } from './session_events';
import { SessionScope } from './session_scope';

/** Requests that are answered when the test says so. */
function asking<T>() {
  const answers: ((answer: T | Promise<T>) => void)[] = [];
  return { answers, ask: vi.fn(() => new Promise<T>((resolve) => answers.push(resolve))) };
}

test('simultaneous loads share a request; a reload after a change sends a new one', async () => {
  const scope = new SessionScope();
  const { ask, answers } = asking<string>();
  const applied: string[] = [];
  const apply = (text: string) => applied.push(text);
  const [first, second] = [scope.load('name', ask, apply), scope.load('name', ask, apply)];
  // The request under way may have been answered before the change, so neither reload can settle
  // for 'old'. Both share the second request.
  const reloads = [scope.reload('name', ask, apply), scope.reload('name', ask, apply)];
  answers[0]!('old');
  expect(await Promise.all([first, second])).toEqual(['old', 'old']);
  await vi.waitUntil(() => ask.mock.calls.length === 2);
  // The second request is already out, so this reload cannot join it and needs a third.
  const afterNextChange = scope.reload('name', ask, apply);
  answers[1]!('new');
  expect(await Promise.all(reloads)).toEqual(['new', 'new']);
  await vi.waitUntil(() => ask.mock.calls.length === 3);
  answers[2]!('newest');
  expect(await afterNextChange).toBe('newest');
  expect(applied).toEqual(['old', 'new', 'newest']);
  expect(scope.isBusy('name')).toBe(false);
});

test('an answer for one session is dropped in the next', async () => {
  const values = { name: 'A' };
  const scope = new SessionScope(() => {
    values.name = '';
  });
  const { ask, answers } = asking<string>();
  const apply = (name: string) => Object.assign(values, { name });
  // The expectation is attached before the session ends, so the rejection has a handler whenever
  // it comes.
  const late = expect(scope.load('name', ask, apply)).rejects.toThrow('账号已切换');
  await notifySessionCleared();
  const fresh = scope.load('name', ask, apply);
  // The new session's answer arrives first; the 'A' of the former session follows and must not
  // replace 'B'.
  answers[1]!('B');
  await fresh;
  answers[0]!('A');
  await late;
  expect(values.name).toBe('B');
});

test('the stored copy is shown first, and stays if the request fails', async () => {
  setActiveAccount('7');
  accountCacheOf('7').write('name_v1', 'stored');
  const copy = accountCopy('name_v1', (stored) => (typeof stored === 'string' ? stored : undefined));
  const scope = new SessionScope();
  const applied: string[] = [];
  const load = (answer: Promise<string>) =>
    scope.load(
      'name',
      () => answer,
      (name) => applied.push(name),
      copy,
    );
  expect(await load(Promise.reject(new Error('offline')))).toBe('stored');
  await load(Promise.resolve('fresh'));
  // The same failure rejects this time. The stored copy was applied by the first load only, so
  // `applied` ends with two entries and the copy keeps 'fresh'.
  await expect(load(Promise.reject(new Error('offline')))).rejects.toThrow('offline');
  expect([applied, copy.read()]).toEqual([['stored', 'fresh'], 'fresh']);
});

test('an answer from before a change cannot undo it, neither during the change nor after it', async () => {
  const scope = new SessionScope();
  const { ask, answers } = asking<string>();
  const applied: string[] = [];
  const loaded = scope.load('name', ask, (name) => applied.push(name));
  // The change uses the same `ask`, so its resolver is `answers[1]`, between those of the load.
  const changed = scope.inTurn(ask);
  await vi.waitUntil(() => answers.length === 2);
  answers[0]!('old');
  // 'old' came while the change was running, so the load drops it and asks again.
  await vi.waitUntil(() => answers.length === 3);
  answers[1]!('done');
  await changed;
  // This request went out before the change was done, so its answer may predate it. The load asks
  // once more, and only 'new' is applied.
  answers[2]!('perhaps old');
  await vi.waitUntil(() => answers.length === 4);
  answers[3]!('new');
  await loaded;
  expect(applied).toEqual(['new']);
});

test('a change still in the queue when the session ends is dropped', async () => {
  const scope = new SessionScope();
  const { ask, answers } = asking<string>();
  const waiting = vi.fn(async () => 'late');
  const changes = Promise.allSettled([scope.inTurn(ask), scope.inTurn(waiting)]);
  await vi.waitUntil(() => answers.length);
  await notifySessionCleared();
  answers[0]!('done');
  // The first change is rejected although its request was answered, because the answer came after
  // the session had ended.
  expect((await changes).map(({ status }) => status)).toEqual(['rejected', 'rejected']);
  expect(waiting).not.toHaveBeenCalled();
  // The queue is not blocked by the dropped changes and serves the next session.
  expect(await scope.inTurn(async () => 'next')).toBe('next');
});

test('a failed load is retried; a failed reload throws', async () => {
  vi.useFakeTimers();
  setActiveAccount('8');
  accountCacheOf('8').write('name_v1', 'stored');
  const copy = accountCopy('name_v1', (stored) => (typeof stored === 'string' ? stored : undefined));
  const scope = new SessionScope();
  const applied: string[] = [];
  const apply = (name: string) => applied.push(name);
  const ask = vi.fn(async () => Promise.reject<string>(new Error('offline')));
  // The stored copy is applied here too, but unlike a first `load`, a reload still reports the
  // failure.
  await expect(scope.reload('name', ask, apply, copy)).rejects.toThrow('offline');
  ask.mockResolvedValue('fresh');
  await vi.advanceTimersByTimeAsync(2_000);
  expect(applied).toEqual(['stored', 'fresh']);

  ask.mockRejectedValue(new Error('offline'));
  await scope.load('name', ask, apply, copy).catch(() => undefined);
  await notifySessionCleared();
  await vi.advanceTimersByTimeAsync(600_000);
  // The three calls are the reload, its retry and the last load; a retry that outlived the session
  // would be a fourth.
  expect(ask).toHaveBeenCalledTimes(3);
  vi.useRealTimers();
});
