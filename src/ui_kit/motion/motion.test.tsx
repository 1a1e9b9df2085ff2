import { act, cleanup, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { CountUpText } from './count_up_text';
import { FadeRiseIn } from './entrance';

const animate = vi.fn();
const { animate: original } = HTMLElement.prototype;

beforeEach(() => {
  vi.useFakeTimers();
  animate.mockClear();
  HTMLElement.prototype.animate = animate;
});
afterEach(() => {
  cleanup();
  vi.useRealTimers();
  HTMLElement.prototype.animate = original;
});

const later = (ms: number) => act(() => vi.advanceTimersByTime(ms));

it('animates replaced content, but not the first', () => {
  const { rerender } = render(<FadeRiseIn trigger="a">a</FadeRiseIn>);
  rerender(<FadeRiseIn trigger="a">b</FadeRiseIn>);
  expect(animate).not.toHaveBeenCalled();
  rerender(<FadeRiseIn trigger="b">b</FadeRiseIn>);
  expect(animate).toHaveBeenCalledTimes(1);
});

it('counts up after its delay and ends at the value', () => {
  const whole = (value: number) => value.toFixed(0);
  const { rerender } = render(<CountUpText value={1268} format={whole} delay={240} />);
  later(230);
  expect(screen.getByText('0')).toBeTruthy();
  later(350);
  expect(Number(document.body.textContent)).toBeGreaterThan(634);
  later(400);
  expect(screen.getByText('1268')).toBeTruthy();
  rerender(<CountUpText value={undefined} format={whole} />);
  expect(screen.getByText('--')).toBeTruthy();
});
