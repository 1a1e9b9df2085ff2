import { expect, openSection, test } from './kit';

test('endless animations stop with reduced motion', async ({ page, kit }) => {
  await openSection(page, kit, 'basics');
  const drawing = page.getByRole('status', { name: '加载资料' }).locator('svg');
  const moves = () =>
    drawing.evaluate(async (svg) => {
      const before = svg.innerHTML;
      await new Promise((later) => setTimeout(later, 100));
      return svg.innerHTML !== before;
    });
  await expect.poll(moves).toBe(true);
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await expect.poll(moves).toBe(false);
  await openSection(page, kit, 'basics');
  await expect(drawing.locator('path').first()).toBeVisible();
  await page.emulateMedia({ reducedMotion: 'no-preference' });
  await expect.poll(moves).toBe(true);

  await openSection(page, kit, 'inputs');
  const running = () => page.evaluate(() => document.getAnimations().length);
  await expect.poll(running).toBeGreaterThan(0);
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await expect.poll(running).toBe(0);
  await page.emulateMedia({ reducedMotion: 'no-preference' });
  await expect.poll(running).toBeGreaterThan(0);
});
