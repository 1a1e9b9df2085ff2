import { render, screen as view } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test, vi } from 'vitest';
import { ScreenScope } from '@/ui_kit/screen_model';
import { providerCentreStore } from '../provider_centre_store';
import { readOperationsProfile } from '../provider_record';
import { CentreNotice } from './centre_notice';
import { PackageSection } from './package_section';
import { Selling } from './selling';
import { ZoneChoice } from './zone_picker';

const zones = [
  { id: '1', name: '一区', sort: 0 },
  { id: '2', name: '二区', sort: 1 },
];
const tap = (name: string) => userEvent.click(view.getByRole('button', { name }));

test('regions that no longer exist are dropped, and at least one is required', async () => {
  const onDone = vi.fn();
  render(<ZoneChoice zones={zones} zoneIds={['9', '2']} onDone={onDone} />);
  expect(view.getByText('保存（已选 1 个）')).toBeTruthy();
  await tap('全部');
  await tap('全部');
  await tap('至少选择一个区服');
  expect(onDone).not.toHaveBeenCalled();
  await tap('一区');
  await tap('保存（已选 1 个）');
  expect(onDone).toHaveBeenCalledWith(new Set(['1']));
});

test('a provider whose deposit is too low can open the contract', async () => {
  const contracts = [
    { contractNo: 'C1', effective: true, depositStatus: 'SUFFICIENT' },
    { contractNo: 'C2', effective: true, depositStatus: 'DEPOSIT_DEFICIENT' },
  ];
  const onOpenContracts = vi.fn();
  const data = readOperationsProfile({ contracts });
  render(<CentreNotice data={data} onOpenContracts={onOpenContracts} onApply={() => {}} />);
  await tap('保证金不足，相关套餐已暂停出售。补缴保证金后自动恢复。');
  expect(onOpenContracts).toHaveBeenCalledWith('C2');
});

const offer = (id: number, packageName: string, more: object) => ({
  id,
  packageName,
  authorizationId: 1,
  listed: true,
  ...more,
});

const sells = (zoneIds: string[], zoneNames: string[]) =>
  readOperationsProfile({
    authorizations: [
      { id: 1, gameId: 3, gameName: '星陨', serviceType: 'COMPANION', status: 'ACTIVE', zoneIds, zoneNames },
    ],
    packages: [
      offer(1, '双排', { zoneIds: ['1', '2'] }),
      offer(2, '夜场', { zoneIds: ['2'], vipLocked: true, minVipLevel: 3, listed: false }),
      offer(3, '复盘', {}),
    ],
  });

test('packages can be filtered by region, until the provider no longer serves it', async () => {
  providerCentreStore.data = sells(['1', '2'], ['一区', '二区']);
  render(<PackageSection selling={new Selling(new ScreenScope())} />);
  const names = () =>
    view.getAllByRole('switch', { name: /^上架/ }).map((one) => one.getAttribute('aria-label'));
  expect(view.getByText('已上架 2 / 3')).toBeTruthy();
  expect(view.getByText('升级VIP 3后自动上架')).toBeTruthy();
  await tap('一区');
  expect(names()).toEqual(['上架双排']);
  providerCentreStore.data = sells(['2'], ['二区']);
  await expect.poll(names).toHaveLength(3);
});
