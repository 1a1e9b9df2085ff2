/*
 * Tests the chips the way a user meets them: buttons are found by their accessible names, and the
 * selection is read from `aria-pressed`. The components hold no selection of their own, so a click
 * just reports to a mock, and the look changes when a test renders new props. The last table
 * checks the level names without rendering.
 */
import { cleanup, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { Activity } from 'react';
import { afterEach, expect, it, vi } from 'vitest';
import { CountTabBar } from './count_tab_bar';
import { OptionChipGroup, RegionFilterBar } from './filter_chips';
import { normalizePremiumLevel } from './premium_levels';

afterEach(cleanup);

const regions = [
  { value: '1', label: '一区' },
  { value: '2', label: '二区' },
];
/**
 * Throws unless exactly one button has this full name, so a lookup also checks that the chip
 * exists.
 */
const chip = (name: string) => screen.getByRole('button', { name });
const isChosen = (name: string) => chip(name).getAttribute('aria-pressed') === 'true';

it('selects several options; "全部" selects all but never clears', async () => {
  const onChanged = vi.fn();
  const selectedValues = new Set(['1', '2']);
  render(
    <OptionChipGroup multiSelect options={regions} selectedValues={selectedValues} onChanged={onChanged} />,
  );
  expect(isChosen('全部')).toBe(true);
  await userEvent.click(chip('全部'));
  await userEvent.click(chip('一区'));
  // The props stay the same between the clicks, so the second one starts from both regions again:
  // taking "1" out of 1 and 2 leaves 2.
  expect(onChanged.mock.calls).toEqual([[new Set(['1', '2'])], [new Set(['2'])]]);
  // The caller's set must stay untouched, since the group reports a copy.
  expect(selectedValues.size).toBe(2);
});

it('shows a region that no longer exists as all regions, and reports only changes', async () => {
  const onSelected = vi.fn();
  const { rerender } = render(
    <RegionFilterBar regions={regions} selectedRegion="9" onSelected={onSelected} />,
  );
  expect(isChosen('全部区服')).toBe(true);
  await userEvent.click(chip('全部区服'));
  expect(onSelected).not.toHaveBeenCalled();
  rerender(<RegionFilterBar regions={regions} selectedRegion="2" onSelected={onSelected} />);
  await userEvent.click(chip('二区'));
  await userEvent.click(chip('全部区服'));
  // The tap on "二区" is missing here because that region was already selected. Only the change to
  // all regions is reported, as undefined.
  expect(onSelected.mock.calls).toEqual([[undefined]]);
});

it("shows a tab's count unless it is 0", () => {
  const tabs = [
    { value: 'after', label: '纠纷', count: 3 },
    { value: 'done', label: '已完成', count: 0 },
  ];
  render(<CountTabBar tabs={tabs} selected="after" onSelected={vi.fn()} />);
  // The label spells out the count for screen readers, while the visible text is just the name and
  // the number.
  expect(chip('纠纷，3 个').textContent).toBe('纠纷3');
  expect(chip('已完成').textContent).toBe('已完成');
});

it('scrolls to another choice after the time of a double tap, but not when a covering page closes', () => {
  // Must come before rendering, so that the delay of the scroll runs on the fake clock.
  vi.useFakeTimers();
  const scrollTo = vi.spyOn(HTMLElement.prototype, 'scrollTo').mockImplementation(() => {});
  const row = (selectedRegion: string, isCovered = false) => (
    <Activity mode={isCovered ? 'hidden' : 'visible'}>
      <RegionFilterBar regions={regions} selectedRegion={selectedRegion} onSelected={vi.fn()} />
    </Activity>
  );
  const { rerender } = render(row('1'));
  // A hidden `Activity` cleans up its effects and runs them again when shown, but keeps its refs.
  // The row therefore still knows its last choice, and the one call counted below is the first
  // placement.
  rerender(row('1', true));
  rerender(row('1'));
  expect(scrollTo).toHaveBeenCalledTimes(1);
  rerender(row('2'));
  // The scroll waits 350 ms: after 300 it is still pending, and after 400 in total it has run.
  vi.advanceTimersByTime(300);
  expect(scrollTo).toHaveBeenCalledTimes(1);
  vi.advanceTimersByTime(100);
  expect(scrollTo).toHaveBeenCalledTimes(2);
  scrollTo.mockRestore();
  vi.useRealTimers();
});

it.each([
  [' s+', 'S'],
  ['ab', 'A'],
  ['b', 'B'],
  ['x', 'A'],
  [undefined, 'A'],
])('reads the level %j as %s', (level, normalized) => {
  // The level is trimmed and raised to upper case, then judged by its first letter: " s+" gives S.
  // Other letters and a missing level give A.
  expect(normalizePremiumLevel(level)).toBe(normalized);
});
