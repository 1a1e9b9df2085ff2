import type { CSSProperties } from 'react';
import { serverDay } from '@/core/values/times';
import { EmptyStateView } from '@/ui_kit/basics/empty_state';
import { Tappable } from '@/ui_kit/basics/tappable';
import { StackedGameIcons } from '@/ui_kit/media/stacked_game_icons';
import ChevronIcon from '~icons/ic/round-chevron-right';
import ContractIcon from '~icons/ic/round-description';
import { contractKindText, contractScopeLabel, type ProviderContract } from '../contract_records';
import { ContractStatusPill, gameOfScope } from './contract_parts';

interface ArchiveListProps {
  contracts: readonly ProviderContract[];
  onOpen: (contract: ProviderContract) => void;
}

/** The contracts of a provider, also used on staff pages. */
export const ContractArchiveList = ({ contracts, onOpen }: ArchiveListProps) =>
  contracts.length ? (
    <div className="flex flex-col gap-10">
      {contracts.map((contract) => (
        <ContractCard key={contract.contractNo} contract={contract} onOpen={() => onOpen(contract)} />
      ))}
    </div>
  ) : (
    <EmptyStateView compact icon={ContractIcon} title="暂无合同记录" />
  );

function ContractCard({ contract, onOpen }: { contract: ProviderContract; onOpen: () => void }) {
  const { contractNo, status, scopes, startTime, endTime } = contract;
  const games = scopes.map(gameOfScope);
  return (
    <Tappable
      onTap={onOpen}
      press="shrink"
      style={{ '--tone': games[0]?.themeColor ?? 'var(--color-accent)' } as CSSProperties}
      className="w-full rounded-20 border border-(--tone)/28 bg-[color-mix(in_srgb,var(--tone)_8%,var(--color-surface))] p-14 text-start dark:bg-[color-mix(in_srgb,var(--tone)_16%,var(--color-surface))]"
    >
      <span className="flex items-center gap-10">
        <StackedGameIcons games={games} size={34} step={17} />
        <span className="min-w-0 grow">
          <span className="block text-14 font-extrabold">{contractKindText(contract)}</span>
          <span className="mt-1 block truncate text-11 text-secondary tabular-nums">{contractNo}</span>
        </span>
        <ContractStatusPill status={status} />
        <ChevronIcon className="-ms-4 size-18 shrink-0 text-tertiary" />
      </span>
      <span className="mt-10 block text-12 font-semibold text-secondary tabular-nums">
        {serverDay(startTime, '—')} 至 {serverDay(endTime, '—')}
      </span>
      {scopes.length > 0 && (
        <span className="mt-4 line-clamp-4 text-12 text-secondary">
          {scopes.map(contractScopeLabel).join('、')}
        </span>
      )}
    </Tappable>
  );
}
