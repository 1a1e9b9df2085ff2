import { demoPhones, demoUsernames } from '../sandbox/accounts';
import { expect, signIn, test } from './app';

test('a user found by their ID and followed shows in the list, and sees the new follower', async ({
  page,
  browser,
  sandbox,
}) => {
  const openMessages = async (one: typeof page) => {
    await one.getByRole('navigation').getByRole('button', { name: '消息' }).tap();
    return one.getByRole('region', { name: '消息中心' });
  };
  await signIn(page, sandbox);
  await openMessages(page);
  await page.getByRole('button', { name: '搜索', exact: true }).filter({ visible: true }).tap();
  await page.getByPlaceholder(/用户 ID/).fill(demoUsernames.newcomer);
  await page.getByText(`ID：${demoUsernames.newcomer}`).tap();
  // Both pages are visible during the slide.
  await expect(page.getByPlaceholder(/用户 ID/)).toBeHidden();
  const shown = (name: string) => page.getByText(name, { exact: true }).filter({ visible: true });
  await shown('关注').tap();
  await expect(page.getByRole('button', { name: '已关注' })).toBeVisible();
  await page.goBack();
  await expect(page.getByText('TA 的标签')).toBeHidden();
  await expect(page.getByRole('main').getByText('已关注', { exact: true })).toBeVisible();
  await page.goBack();

  await page.getByRole('button', { name: /^关注与粉丝/ }).tap();
  await page.getByRole('button', { name: '我的关注' }).tap();
  await page.getByPlaceholder('搜索昵称、备注或账号').fill(demoUsernames.newcomer);
  await expect(page.getByText('共 1 位联系人')).toBeVisible();

  const other = await browser.newPage();
  await signIn(other, sandbox, demoPhones.newcomer);
  await openMessages(other);
  await other.getByRole('button', { name: /^关注与粉丝/ }).tap();
  await expect(other.getByText('阿豪', { exact: true })).toBeVisible();
  await other.getByRole('button', { name: '回关' }).tap();
  await expect(other.getByRole('button', { name: '互相关注' })).toBeVisible();
  await other.close();
});

test('a new follower does not move the row under the finger', async ({ page, sandbox }) => {
  const follow = { phone: '13600001200', target: demoPhones.provider };
  sandbox.control.unfollow(follow);
  await signIn(page, sandbox, demoPhones.provider);
  await page.getByRole('navigation').getByRole('button', { name: '消息' }).tap();
  await page.getByRole('button', { name: /^关注与粉丝/ }).tap();
  const fan = page.getByText('看海的云朵', { exact: true });
  await fan.evaluate((row) => row.closest('.scroll-y')!.scrollTo(0, 400));
  const placeOf = async () => Math.round((await fan.boundingBox())!.y);
  const before = await placeOf();
  const scrolled = () => fan.evaluate((row) => row.closest('.scroll-y')?.scrollTop);
  sandbox.control.follow(follow);
  await expect.poll(scrolled).toBeGreaterThan(440);
  expect(await placeOf()).toBe(before);
});
