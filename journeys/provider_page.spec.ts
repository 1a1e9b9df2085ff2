import { demoUsernames } from '../sandbox/accounts';
import { expect, signIn, test } from './app';
import { middleOf, touches } from './touches';

test('a card opens the provider page with pictures, favourite button and packages', async ({
  page,
  sandbox,
}) => {
  await signIn(page, sandbox);
  const card = page.getByTestId(`provider-card-${demoUsernames.provider}`);
  await card.tap();
  await expect(page.getByRole('heading', { name: '南枝' })).toBeVisible();

  const { drag } = await touches(page);
  const cover = page.getByTestId('provider-cover');
  await drag(await middleOf(cover), -260, 0);
  await expect(page.getByText('2/4')).toBeVisible();
  await cover.tap();
  await expect(page.getByText('南枝 2/4')).toBeVisible();
  await page.getByRole('button', { name: '关闭' }).tap();

  await page.getByRole('button', { name: '收藏' }).tap();
  await expect(page.getByText('已收藏')).toBeVisible();
  await page.getByRole('button', { name: '返回' }).tap();
  await card.tap();
  await expect(page.getByRole('button', { name: '取消收藏' })).toBeVisible();

  // A shorter tab must not change the scroll position.
  const [posts, coaching] = [page.getByRole('tab', { name: '社区' }), page.getByRole('tab', { name: '练' })];
  const scrolled = () => posts.evaluate((tab) => tab.closest('.scroll-y')!.scrollTop);
  await posts.tap();
  await posts.evaluate((tab) => tab.closest('.scroll-y')!.scrollTo(0, 10_000));
  const before = await scrolled();
  // Playwright's own tap would scroll.
  await coaching.dispatchEvent('click');
  await expect(coaching).toHaveAttribute('aria-selected', 'true');
  expect(await scrolled()).toBe(before);

  await page.getByRole('button', { name: '星海一区' }).tap();
  await page.getByRole('button', { name: /上分冲刺/ }).tap();
  await expect(page.getByRole('heading', { name: '确认订单' })).toBeVisible();
});
