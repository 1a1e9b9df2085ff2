import type { Page } from '@playwright/test';
import { signIn } from '../../journeys/app';
import { accountsIn, demoPhones } from '../../sandbox/accounts';
import type { Sandbox } from '../../sandbox/server';
import { countFrames, flingAndCountFrames, measureMemory, slowDown, tapAndMeasure } from './browser';

const ROW = '[data-row]';

/** An open chat on a processor slowed four times; the longest has 10,000 messages. */
export async function measureChat(
  page: Page,
  sandbox: Sandbox,
  print: (name: string, value: string) => void,
) {
  const chatWith = (name: string) => page.getByTestId('conversations').getByText(name, { exact: true });
  const frames = ({ late, all }: { late: number; all: number }) => `${late} of ${all}`;
  const write = (name: string, text: string) => {
    const { phone } = accountsIn(sandbox.world).named(name);
    sandbox.control.writeMessage({ phone, to: demoPhones.buyer, text });
  };
  write('可乐', '在吗');
  await signIn(page, sandbox);
  await page.getByRole('navigation').getByRole('button', { name: '消息' }).tap();
  await chatWith('可乐').waitFor();

  const slowly = await slowDown(page, 4);
  const opened = await tapAndMeasure(page, chatWith('可乐'), ROW);
  print('From the tap on a chat of 10,000 messages to the newest', `${opened.ms.toFixed(0)} ms`);
  print('Up through its history: frames over 20 ms', frames(await flingAndCountFrames(page, 12_000)));
  print('Up through its history: rows built', `${await page.locator(ROW).count()}`);

  await page.getByRole('textbox').fill('来了');
  const sent = await tapAndMeasure(page, page.getByRole('button', { name: '发送' }), ROW);
  print('From the tap on send to the message', `${sent.ms.toFixed(0)} ms, ${sent.lost} frames lost`);

  await page.goBack();
  await chatWith('南枝').tap();
  await page.getByRole('heading', { name: '南枝' }).waitFor();
  const burst = await countFrames(page, async () => {
    for (let count = 1; count <= 100; count++) {
      write('南枝', `第 ${count} 条`);
      await new Promise((resolve) => setTimeout(resolve, 8));
    }
    await page.getByText('第 100 条').waitFor();
  });
  print('100 messages in one second: frames over 20 ms', frames(burst));
  await slowly.detach();
  await page.goBack();

  const visit = async (turn: number) => {
    await chatWith(['南枝', '可乐', '周末开黑小队'][turn % 3]!).tap();
    await page.getByRole('log').locator(ROW).first().waitFor();
    await page.goBack();
    await page.getByRole('log').waitFor({ state: 'detached' });
  };
  for (let turn = 0; turn < 6; turn++) await visit(turn);
  const before = await measureMemory(page);
  for (let turn = 0; turn < 50; turn++) await visit(turn);
  const after = await measureMemory(page);
  for (const name of ['megabytes', 'nodes', 'listeners'] as const) {
    print(`50 chats opened and closed: ${name}`, `${before[name].toFixed(0)} to ${after[name].toFixed(0)}`);
  }
}
