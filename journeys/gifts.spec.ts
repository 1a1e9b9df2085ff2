import { demoPhones } from '../sandbox/accounts';
import { expect, signIn, test } from './app';

test('a gift plays above any page and then closes, even if its file is broken', async ({ page, sandbox }) => {
  sandbox.control.changeGift({ gift: 'cake', effect: 'tests/cut.svga' });
  await signIn(page, sandbox, demoPhones.provider);
  const effect = page.getByTestId('reward-effect');
  const receive = (gift: string) =>
    sandbox.control.giveGift({ phone: demoPhones.buyer, to: demoPhones.provider, gift });
  // Messages sent before the chat login have no effect.
  await expect(async () => {
    receive('rose');
    await expect(effect.locator('canvas')).toBeVisible({ timeout: 2000 });
  }).toPass();
  await expect(effect).toHaveCount(0);

  receive('cake');
  await expect(effect.locator('img[src*="cake"], img[src^="blob:"]')).toBeVisible();
  await expect(effect).toHaveCount(0);
  await page.getByRole('navigation').getByText('消息').tap();
  await expect(page.getByText('[礼物] 草莓蛋糕').first()).toBeVisible();
});
