/*
 * Two measurements of the chat screens, which report through the given `print`. Both write
 * messages into the sandbox before signing in and more of them while the app is open. The first is
 * one long session: it opens a long chat, scrolls, sends, receives a burst and at last compares
 * memory, so each step starts on the screen that the previous one left. The second scrolls the
 * list of conversations while a timer keeps writing to it.
 */
import type { Page } from '@playwright/test';
import { signIn } from '../../journeys/app';
import { accountsIn, demoPhones } from '../../sandbox/accounts';
import { post } from '../../sandbox/chat/posts';
import { accountWith } from '../../sandbox/control';
import type { Sandbox } from '../../sandbox/server';
import {
  fling,
  measureMemory,
  type Print,
  scrollThrough,
  slowDown,
  tapAndMeasure,
  timeOfText,
  watchScreen,
} from './browser';

const ROW = '[data-row]';

/** An open chat with the processor slowed down four times. The longest chat has 10,000 messages. */
export async function measureChat(page: Page, sandbox: Sandbox, print: Print) {
  const chatWith = (name: string) => page.getByTestId('conversations').getByText(name, { exact: true });
  // Writes as the named account to the demo buyer, through the sandbox's controls and not through
  // the page.
  const write = (name: string, text: string) => {
    const { phone } = accountsIn(sandbox.world).named(name);
    sandbox.control.writeMessage({ phone, to: demoPhones.buyer, text });
  };
  write('可乐', '在吗');
  await signIn(page, sandbox);
  await page.getByRole('navigation').getByRole('button', { name: '消息' }).tap();
  await chatWith('可乐').waitFor();
  // Waits until the code of the other tabs has been preloaded and the first pictures are cached.
  await page.waitForTimeout(6000);

  // Held until `detach` after the burst, so the visits that compare memory are made without it.
  const slowly = await slowDown(page, 4);
  const opened = await tapAndMeasure(page, chatWith('可乐'), ROW);
  print('From the tap on a chat of 10,000 messages to the newest', opened);
  print('Up through its history', await fling(page, 12_000));
  print('Up through its history: rows built', `${await page.locator(ROW).count()}`);

  await page.getByRole('textbox').fill('来了');
  const sent = await tapAndMeasure(page, page.getByRole('button', { name: '发送' }), ROW);
  print('From the tap on send to the message', sent);

  await page.goBack();
  await chatWith('南枝').tap();
  await page.getByRole('heading', { name: '南枝' }).waitFor();
  let late = 0;
  const burst = await watchScreen(page, async () => {
    // The wait starts before the first message is written, so the text can't appear unnoticed.
    // Only the last message contains it: "第 10 条" doesn't match.
    const seen = timeOfText(page, ROW, '第 100 条');
    for (let count = 1; count <= 100; count++) {
      write('南枝', `第 ${count} 条`);
      // A hundred waits of 8 ms are at least 0.8 seconds. The writes and the delays of the timers
      // come on top.
      await new Promise((resolve) => setTimeout(resolve, 8));
    }
    const lastSent = Date.now();
    // `seen` is a moment and not a duration. If `lastSent` is 5,000 and the text is seen at 5,040,
    // the result is 40 ms.
    late = (await seen) - lastSent;
  });
  print('100 messages in one second: from the last to its sight', `${late} ms, ${burst}`);
  await slowly.detach();
  await page.goBack();

  // Turns 0, 1 and 2 open the three chats in this order, and turn 3 starts again with the first.
  // The log must be gone before the next turn, which taps in the list.
  const visit = async (turn: number) => {
    await chatWith(['南枝', '可乐', '周末开黑小队'][turn % 3]!).tap();
    await page.getByRole('log').locator(ROW).first().waitFor();
    await page.goBack();
    await page.getByRole('log').waitFor({ state: 'detached' });
  };
  // Six turns open each chat twice before the first reading, so what a first visit loads and keeps
  // doesn't count as growth.
  for (let turn = 0; turn < 6; turn++) await visit(turn);
  const before = await measureMemory(page);
  for (let turn = 0; turn < 50; turn++) await visit(turn);
  const after = await measureMemory(page);
  for (const name of ['megabytes', 'nodes', 'listeners'] as const) {
    print(`50 chats opened and closed: ${name}`, `${before[name].toFixed(0)} to ${after[name].toFixed(0)}`);
  }
}

/** The list of 2,000 chats while new messages arrive. */
export async function measureConversations(page: Page, sandbox: Sandbox, print: Print) {
  const { imUserId: userId } = accountWith(sandbox.world, demoPhones.buyer);
  const write = (guest: number) =>
    post(sandbox.world, {
      from: { imUserId: `guest${guest}`, nickname: `访客 ${guest}`, avatar: '' },
      userId,
      content: { elemType: 1, elem: { text: '在吗？' } },
    });
  // Every number is a sender of its own, which gives 2,000 chats.
  for (let guest = 0; guest < 2000; guest++) write(guest);
  await signIn(page, sandbox);
  await page.getByRole('navigation').getByRole('button', { name: '消息' }).tap();
  const chats = page.getByTestId('conversations');
  await chats.getByText('在吗？').first().waitFor();
  await scrollThrough(chats);
  // Picks a guest from 0 to 1999, so a message moves an existing chat and adds no new one.
  const writing = setInterval(() => write(Math.floor(Math.random() * 2000)), 100);
  print('2,000 chats, ten messages a second', await fling(page));
  clearInterval(writing);
  const rows = await chats.locator('[data-conversation]').count();
  print('2,000 chats, ten messages a second: rows built', `${rows}`);
}
