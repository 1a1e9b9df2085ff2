import { render } from '@testing-library/react';
import { expect, it } from 'vitest';
import { GoldBeanAmount, SignedMoneyText } from './money';

it.each([
  [<GoldBeanAmount key="" amount={12345} showUnit showIcon={false} />, '123.45 金豆'],
  [<GoldBeanAmount key="" amount={-5} showPlus />, '-●0.05'],
  [<GoldBeanAmount key="" amount={5} showPlus />, '+●0.05'],
  [<GoldBeanAmount key="" amount={0} showPlus />, '●0.00'],
  [<SignedMoneyText key="" amount={1} />, '+¥0.01'],
  [<SignedMoneyText key="" amount={-100} />, '-¥1.00'],
])('writes the amount %#', (amount, text) => {
  const { container } = render(amount);
  container.querySelector('[aria-label="金豆"]')?.replaceWith('●');
  expect(container.textContent).toBe(text);
});
