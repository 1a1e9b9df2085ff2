import type { Page } from '@playwright/test';
import { expect, openSection, settled, test } from './kit';
import { doubleTap } from './touches';

const tap = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last().tap();
const depthOfHistory = (page: Page) => page.evaluate(() => history.state.stack.length as number);

test.beforeEach(async ({ page, kit }) => {
  await openSection(page, kit, 'navigation');
  await tap(page, '打开第一层');
  await settled(page);
});

test('Back closes the top layer, unless the page handles it', async ({ page }) => {
  await tap(page, '打开下一层');
  await settled(page);
  await tap(page, '打开面板');
  await expect(page.getByText('面板', { exact: true })).toBeVisible();
  await page.goBack();
  await expect(page.getByText('面板', { exact: true })).toBeHidden();

  await tap(page, '让返回先问一次');
  await page.goBack();
  await expect(page.getByTestId('depth-2')).toBeVisible();
  await expect(page.getByRole('button', { name: '让返回先问一次' }).last()).toBeVisible();

  await page.goBack();
  await expect(page.getByTestId('depth-2')).toBeHidden();
  await expect(page.getByTestId('depth-1').getByRole('status')).toHaveText('没有回答');
});

test('Forward restores a page that is still closing', async ({ page }) => {
  await tap(page, '打开下一层');
  await settled(page);
  await page.evaluate(
    () =>
      new Promise((resolve) => {
        const once = (action: () => void) => addEventListener('popstate', action, { once: true });
        // Forward has no effect until the browser has gone back.
        once(() => {
          once(() => resolve(undefined));
          setTimeout(() => history.forward(), 100);
        });
        history.back();
      }),
  );
  await settled(page);
  await expect(page.getByTestId('depth-2')).toHaveCount(1);
  await expect(page.getByTestId('depth-2')).toBeInViewport();
});

test('a page that the browser has already animated does not slide out again', async ({ page }) => {
  await tap(page, '打开下一层');
  await settled(page);
  const motions = await page.evaluate(
    () =>
      new Promise<number>((resolve) => {
        Object.defineProperty(PopStateEvent.prototype, 'hasUAVisualTransition', { get: () => true });
        addEventListener('popstate', () =>
          requestAnimationFrame(() => resolve(document.getAnimations().length)),
        );
        history.back();
      }),
  );
  expect(motions).toBe(0);
  await expect(page.getByTestId('depth-2')).toHaveCount(0);
  await expect(page.getByTestId('depth-1')).toBeInViewport();
});

test('a covered page keeps its scroll position and gets the result of the one above', async ({ page }) => {
  await page.getByTestId('depth-1').evaluate((element) => element.scrollTo(0, 40));
  await tap(page, '打开下一层');
  await settled(page);
  await tap(page, '回答并关闭');
  await settled(page);
  await expect(page.getByTestId('depth-1').getByRole('status')).toHaveText('第 2 层的回答');
  expect(await page.getByTestId('depth-1').evaluate((element) => element.scrollTop)).toBe(40);
});

const doubleTapOn = async (page: Page, name: string, pauseMs?: number) => {
  await doubleTap(page.getByRole('button', { name, exact: true }), pauseMs);
  await settled(page);
};

test('a double tap opens one page, even if the second tap comes after the slide', async ({ page }) => {
  await doubleTapOn(page, '打开下一层');
  await expect(page.getByTestId('depth-2')).toBeVisible();
  await expect(page.getByTestId('depth-3')).toHaveCount(0);
  await doubleTapOn(page, '打开下一层', 300);
  await expect(page.getByTestId('depth-3')).toBeVisible();
  await expect(page.getByTestId('depth-4')).toHaveCount(0);
});

test('without animations too, a double tap neither closes what it has opened nor two pages', async ({
  page,
}) => {
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await tap(page, '打开下一层');
  await settled(page);
  await doubleTapOn(page, '回答并关闭', 100);
  await expect(page.getByTestId('depth-1')).toBeVisible();
  await doubleTapOn(page, '打开面板');
  await expect(page.getByText('面板', { exact: true })).toBeVisible();
});

test('after random navigation, the history has one entry per layer', async ({ page }) => {
  let seed = 7;
  const random = (below: number) => {
    seed = (seed * 48271) % 2147483647;
    return seed % below;
  };
  for (let step = 0; step < 25; step++) {
    const depth = await page.locator('[data-testid^=depth-]').count();
    const choice = random(5);
    if (choice < 2 || depth === 1) await tap(page, '打开下一层');
    else if (choice === 2) await tap(page, '回答并关闭');
    else if (choice === 3) await page.goBack();
    else await page.goBack().then(() => page.goForward());
    await settled(page);
  }
  await page.touchscreen.tap(380, 800);
  await expect
    .poll(async () => (await depthOfHistory(page)) - (await page.locator('[data-testid^=depth-]').count()))
    .toBe(1);
});
