import { expect, signIn, test } from './app';

/** What stands on a page on a good day, and the row of "我的" that leads there. */
const ownPages = {
  全部订单: '匹配大神中',
  联系人与群聊: '橙子',
  我的钱包: '消费账户',
  装扮: '点选即换装',
  等级: '每日签到',
};

test('where every first call fails, each page comes by itself', async ({ page, sandbox }) => {
  sandbox.control.refuseFirstCalls();
  await signIn(page, sandbox);
  const tab = (name: string) => page.getByRole('navigation').getByRole('button', { name }).tap();
  const comes = (text: string) =>
    expect(page.getByText(text).filter({ visible: true }).first()).toBeVisible({ timeout: 20_000 });
  await comes('南枝');
  for (const [name, text] of Object.entries({
    社群: '萌新互助',
    社区: '橙子',
    消息: '南枝',
    我的: '2000.00',
  })) {
    await tab(name);
    await comes(text);
  }
  for (const [name, text] of Object.entries(ownPages)) {
    await page.getByRole('button', { name, exact: true }).tap();
    await comes(text);
    await page.goBack();
    await comes('金豆余额');
  }
});
