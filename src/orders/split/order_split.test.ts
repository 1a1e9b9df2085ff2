import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { pages } from '@/app/navigation/pages';
import { connectSandbox, loseNextAnswer, signIn } from '@/core/testing';
import { replaceAll } from '@/ui_kit/navigation';
import { stack } from '@/ui_kit/navigation/stack';
import { toasts } from '@/ui_kit/overlays/toasts';
import { ScreenScope } from '@/ui_kit/screen_model';
import { accountsIn, demoPhones } from '../../../sandbox/accounts';
import { seedId } from '../../../sandbox/seed_ids';
import type { Sandbox } from '../../../sandbox/server';
import { OrderSplitScreen } from './order_split_screen';
import { ownerRest } from './percents';

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await connectSandbox();
  await signIn(demoPhones.provider);
});
afterAll(() => sandbox.stop());
beforeEach(() => replaceAll(pages.mainShell));

/** Waits for a question and answers it. */
async function answer(result: unknown) {
  await expect.poll(() => stack.top?.page.kind).not.toBe('page');
  stack.top!.close(result);
}

test('the owner keeps the rest, at least one percent', () => {
  const cases: [string[], number | undefined][] = [
    [['33', '33'], 34],
    [['50', '49'], 1],
    [['50', '50'], undefined],
    [['99'], undefined],
    [['0'], undefined],
    [['', '20'], undefined],
  ];
  for (const [ratios, rest] of cases) expect([ratios, ownerRest(ratios)]).toEqual([ratios, rest]);
});

test('an order can be split, offered, reclaimed and merged again', async () => {
  const screen = new OrderSplitScreen(new ScreenScope(), seedId('order', 16), vi.fn());
  await screen.load();
  const shares = () => screen.order!.split!.slots.map(({ percent, status }) => [percent, status]);

  screen.choose(3);
  expect([screen.ratios, screen.ownPercent]).toEqual([['33', '33'], 34]);
  screen.type(0, '98');
  await screen.create(screen.order!);
  expect([toasts.current?.tone, shares()]).toEqual(['warning', []]);
  screen.type(0, '20');
  sandbox.control.refuse({ path: `/app/order-splits/${seedId('order', 16)}`, times: 1 });
  await screen.create(screen.order!);
  await screen.load();
  expect([screen.ratios, shares()]).toEqual([['20', '33'], []]);
  await screen.create(screen.order!);
  expect(shares()).toEqual([
    [20, 'OPEN'],
    [33, 'OPEN'],
  ]);

  const adding = screen.addShare(screen.order!);
  await answer('46');
  await adding;
  expect(shares()).toContainEqual([46, 'OPEN']);

  const { imUserId: targetId } = accountsIn(sandbox.world).named('阿野');
  const share = () => screen.share(screen.order!, screen.order!.split!.slots[0]!);
  const toGroup = share();
  await answer({ type: 'group', targetId: '10086', name: '群' });
  await toGroup;
  expect(toasts.current?.text).toBe('请选择一位大神的单聊，不能选群聊');
  const toProvider = share();
  await answer({ type: 'c2c', targetId, name: '阿野' });
  await toProvider;
  expect(toasts.current?.text).toBe('已分享给 阿野，对方会在私聊收到卡片');
  expect(shares()[0]).toEqual([20, 'INVITED']);

  const reclaiming = screen.reclaim(screen.order!, screen.order!.split!.slots[0]!);
  await answer(true);
  await reclaiming;
  expect(shares()).toHaveLength(2);
  loseNextAnswer('/cancel');
  const cancelling = screen.cancel(screen.order!);
  await answer(true);
  await cancelling;
  expect([toasts.current?.text, shares()]).toEqual(['已取消拆分', []]);
});
