import { expect, test, vi } from 'vitest';

test('credentials survive a restart, and two simultaneous first writes share one key', async () => {
  const { protectedStore: first } = await import('./storage');
  vi.resetModules();
  const { protectedStore: second } = await import('./storage');
  await Promise.all([first.write({ access_token: '令牌' }), second.write({ refresh_token: 'renew' })]);

  vi.resetModules();
  const { protectedStore } = await import('./storage');
  expect(await protectedStore.read('access_token')).toBe('令牌');
  expect(await protectedStore.read('refresh_token')).toBe('renew');
  await protectedStore.write({ access_token: undefined });
  expect(await protectedStore.read('access_token')).toBeUndefined();
});

test('credentials are lost with their key', async () => {
  vi.resetModules();
  const { protectedStore } = await import('./storage');
  await protectedStore.write({ user_sig: '签名' });
  const { inTransaction, answerOf } = await import('./database');
  await inTransaction(['credentials'], 'readwrite', (store) => answerOf(store!.delete('key')));

  vi.resetModules();
  const { protectedStore: restarted } = await import('./storage');
  expect(await restarted.read('user_sig')).toBeUndefined();
  await restarted.write({ user_sig: '新签名' });
  expect(await restarted.read('user_sig')).toBe('新签名');
});

test('a full device reports an error that the user can read', async () => {
  const { answerOf, inTransaction } = await import('./database');
  await inTransaction(['credentials'], 'readwrite', (store) => answerOf(store!.clear()));
  vi.resetModules();
  const { protectedStore } = await import('./storage');
  const put = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('Quota exceeded', 'QuotaExceededError');
  });
  await expect(protectedStore.write({ access_token: '令牌' })).rejects.toThrow('无法保存到本机');

  put.mockRestore();
  await protectedStore.write({ access_token: '令牌' });
  expect(await protectedStore.read('access_token')).toBe('令牌');
});
