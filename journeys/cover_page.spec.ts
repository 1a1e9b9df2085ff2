import { expect, openSection, test } from './kit';
import { touches } from './touches';

test('the cover stretches with a pull, refreshes, and scrolls away with the page', async ({ page, kit }) => {
  await openSection(page, kit, 'cover');
  const cover = page.locator('img[src*=provider_covers]');
  const bottom = () => cover.evaluate((picture) => Math.round(picture.getBoundingClientRect().bottom));
  await expect(cover).toBeVisible();
  const rest = await bottom();
  const { pull, lift, drag } = await touches(page);

  await pull({ x: 195, y: 420 }, 0, 300);
  await expect(page.getByText('松开刷新')).toBeVisible();
  expect(await bottom()).toBeGreaterThan(rest + 72);
  await lift();
  await expect.poll(bottom).toBe(rest + 64);
  await expect.poll(bottom).toBe(rest);

  const title = page.getByRole('heading');
  await expect(title).toHaveCount(0);
  await drag({ x: 195, y: 700 }, 0, -400);
  await expect(title).toBeVisible();
  expect(await bottom()).toBeLessThan(rest - 200);
});
