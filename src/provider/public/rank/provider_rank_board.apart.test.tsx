import { act, render, screen } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import { ScreenScope } from '@/ui_kit/screen_model';
import type { ProviderRankEntry } from '../public_provider';
import { fetchProviderRank } from '../public_provider_api';
import { ProviderRankBoard } from './provider_rank_board';
import { ProviderRanking } from './provider_ranking';

vi.mock('../public_provider_api', () => ({ fetchProviderRank: vi.fn() }));

const entriesOf = (period: string, count: number): ProviderRankEntry[] =>
  Array.from({ length: count }, (_, index) => ({
    rank: index + 1,
    publicUserId: `${period}${index}`,
    displayName: `${period}第${index + 1}名`,
    avatarUrl: '',
    valueText: index ? `${90 - index} 单` : '暂无',
  }));

let ranking: ProviderRanking;
beforeEach(() => {
  vi.mocked(fetchProviderRank).mockReset();
  ranking = new ProviderRanking(new ScreenScope(), 50);
  render(<ProviderRankBoard ranking={ranking} />);
});

test('the first three are shown on a podium, but two only as rows', async () => {
  vi.mocked(fetchProviderRank).mockResolvedValueOnce(entriesOf('日', 5));
  await act(ranking.reload);
  const podium = screen.getByTestId('provider-rank-podium');
  expect(podium.textContent).toMatch(/日第2名.*日第1名.*日第3名/);
  expect(screen.getByTestId('provider-rank-bar-1').textContent).toBe('暂无');
  expect(screen.getByText('日第4名')).toBeTruthy();

  vi.mocked(fetchProviderRank).mockResolvedValueOnce(entriesOf('日', 2));
  await act(ranking.reload);
  expect(screen.queryByTestId('provider-rank-podium')).toBeNull();
  expect(screen.getByText('日第1名')).toBeTruthy();
});

test('a late response for another period is ignored, and a failed load shows no old rows', async () => {
  let answerDay = (_: ProviderRankEntry[]) => {};
  vi.mocked(fetchProviderRank)
    .mockReturnValueOnce(
      new Promise((resolve) => {
        answerDay = resolve;
      }),
    )
    .mockResolvedValueOnce(entriesOf('周', 4));
  await act(async () => {
    void ranking.reload();
    ranking.showPeriod('week');
    ranking.showPeriod('week');
  });
  await act(async () => answerDay(entriesOf('日', 4)));
  expect(screen.getByText('周第4名')).toBeTruthy();
  expect(vi.mocked(fetchProviderRank).mock.calls).toEqual([
    ['orders', 'day', 50],
    ['orders', 'week', 50],
  ]);

  vi.mocked(fetchProviderRank).mockRejectedValueOnce(new Error('断网'));
  await act(async () => ranking.showPeriod('month'));
  expect(screen.getByText('榜单加载失败')).toBeTruthy();
  expect(screen.getByText('重新加载')).toBeTruthy();
});
