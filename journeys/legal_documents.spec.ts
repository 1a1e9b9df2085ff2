import { expect, test } from './app';

test('a document opens before anybody has agreed, runs no script, and its links stay in the app', async ({
  page,
  sandbox,
}) => {
  const contentHtml = `
    <script>parent.document.title = 'taken over'</script>
    <img src="missing" onerror="parent.document.title = 'taken over'">
    <p>正文<a href="https://example.com/more">更多</a><a href="javascript:parent.document.title='taken over'">陷阱</a></p>`;
  await page.route('**/app/setting/page?*', (route) =>
    route.fulfill({ json: { code: 200, data: { title: '用户协议', contentHtml } } }),
  );
  await page.goto(sandbox.world.origin);
  await page.getByText('《用户协议》').tap();
  const text = page.frameLocator('iframe[title="用户协议"]');
  await text.getByText('陷阱').tap();
  await text.getByText('更多').tap();
  await expect(page.getByRole('heading', { name: '网页' })).toBeVisible();
  await page.goBack();
  await expect(text.getByText('正文')).toBeVisible();
  await page.goBack();
  await expect(page.getByRole('button', { name: '同意并继续' })).toBeVisible();
  await expect(page).not.toHaveTitle('taken over');
});
