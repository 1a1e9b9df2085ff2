import { holdRequests } from './hold_requests';
import { expect, openSection, test } from './kit';
import { middleOf, touches } from './touches';

/** Returns the texts covered by the time of their bubble. */
function coveredTexts(bubbles: Element[]): string[] {
  return bubbles.flatMap((bubble) => {
    const time = bubble.lastElementChild!.getBoundingClientRect();
    const texts = document.createTreeWalker(bubble.firstElementChild!, NodeFilter.SHOW_TEXT);
    const covered: string[] = [];
    while (texts.nextNode()) {
      const range = document.createRange();
      range.selectNode(texts.currentNode);
      const isCovered = [...range.getClientRects()].some(
        ({ right, top, bottom }) =>
          right > time.left && Math.min(bottom, time.bottom) - Math.max(top, time.top) > time.height / 2,
      );
      if (isCovered) covered.push(texts.currentNode.textContent ?? '');
    }
    return covered;
  });
}

test('the time never covers the text, whatever the length of its last line', async ({ page, kit }) => {
  await openSection(page, kit, 'messages');
  for (let width = 320; width <= 430; width += 11) {
    await page.setViewportSize({ width, height: 844 });
    const covered = await page.getByTestId('im-message-bubble').evaluateAll(coveredTexts);
    expect(covered, `${width} wide`).toEqual([]);
  }
});

test("pictures that load late don't move the messages", async ({ page, kit }) => {
  const release = await holdRequests(page, '**/*.webp');
  await openSection(page, kit, 'messages');
  const places = () =>
    page
      .getByTestId('im-message-bubble')
      .evaluateAll((all) => all.map((bubble) => bubble.getBoundingClientRect().top));
  const before = await places();
  const pictures = page.waitForResponse('**/ball-match*.webp');
  release();
  await (await pictures).finished();
  await expect(page.getByAltText('图片').first()).not.toHaveClass(/opacity-0/);
  expect(await places()).toEqual(before);
});

test('a long press on a picture opens its menu, not the picture', async ({ page, kit }) => {
  await openSection(page, kit, 'messages');
  const picture = page.getByTestId('im-message-bubble').filter({ has: page.getByAltText('图片') });
  await picture.first().scrollIntoViewIfNeeded();
  const { pull, lift } = await touches(page);
  await pull(await middleOf(picture.first()), 0, 0);
  await page.getByRole('menuitem', { name: '引用' }).waitFor();
  await lift();
  await page.getByRole('menuitem', { name: '引用' }).tap();
  await expect(page.getByRole('menu')).toHaveCount(0);
  await expect(page.getByText('打开')).toHaveCount(0);
});
