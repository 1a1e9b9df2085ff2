import { demoPhones } from '../sandbox/accounts';
import { expect, signIn, test } from './app';

test("decisions of customer service on an order show on the buyer's phone", async ({ browser, sandbox }) => {
  const [buyer, staff] = await Promise.all(
    [demoPhones.buyer, demoPhones.orderService].map(async (phone) => {
      const page = await (await browser.newContext()).newPage();
      await signIn(page, sandbox, phone);
      await page.getByRole('navigation').getByText('我的').tap();
      return page;
    }),
  );
  await buyer!.getByText('全部', { exact: true }).tap();
  const card = buyer!.getByRole('article').filter({ hasText: '待客服安排' });
  const orderNo = (await card.innerText()).match(/TV\d+/)![0];

  const tap = (name: string) => staff!.getByRole('button', { name, exact: true }).last().tap();
  await staff!.getByText('客服工作台').tap();
  await tap(`查看订单 ${orderNo}`);
  await staff!.getByText('参与人').waitFor();
  await tap('发布到接单大厅');
  await tap('确定发布');
  const ordered = buyer!.getByRole('article').filter({ hasText: orderNo });
  await expect(ordered.getByText('匹配大神中')).toBeVisible();

  await tap('冻结');
  await staff!.getByRole('textbox').fill('买家反馈账号异常');
  await tap('确定冻结');
  await expect(staff!.getByText(/^已冻结：买家反馈账号异常/).last()).toBeVisible();
  await ordered.getByRole('button', { name: /^查看订单/ }).tap({ position: { x: 120, y: 30 } });
  await expect(buyer!.getByText(/客服核查中.*买家反馈账号异常/)).toBeVisible();

  await tap('返回');
  await tap('大厅待抢');
  const waiting = staff!.getByRole('article').filter({ hasText: orderNo });
  await expect(waiting.getByText('已冻结', { exact: true })).toBeVisible();
});
