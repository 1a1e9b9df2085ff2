import { observer } from 'mobx-react-lite';
import { Fragment } from 'react';
import { followNews } from '@/chat_service/notice_service';
import { formatMoney } from '@/core/money';
import { formatDateTime } from '@/core/values/times';
import type { PageView } from '@/ui_kit/navigation';
import { PagedList, type ScreenScope, useScreen } from '@/ui_kit/screen_model';
import ReachedIcon from '~icons/ic/round-check-circle';
import OpenIcon from '~icons/ic/round-radio-button-unchecked';
import { WalletCard } from '../../components/wallet_card';
import { WalletPagedList } from '../../components/wallet_paged_list';
import { fetchWithdrawRecords } from '../income_api';
import { TaxProcessLink } from './tax_process_sheet';
import type { WithdrawRecord } from './withdraw_record';
import {
  withdrawChannelLabel,
  withdrawMoneyLine,
  withdrawStatusOf,
  withdrawSteps,
  withdrawTaxLine,
} from './withdraw_texts';

class WithdrawRecordsScreen {
  readonly list: PagedList<WithdrawRecord>;

  constructor(scope: ScreenScope) {
    this.list = new PagedList(scope, fetchWithdrawRecords, ({ id }) => id);
    followNews(scope, this.list.catchUp);
  }

  load() {
    return this.list.refresh();
  }
}

export const WithdrawRecordsPage: PageView = observer(() => {
  const { list } = useScreen((scope) => new WithdrawRecordsScreen(scope));
  return (
    <WalletPagedList
      title="提现记录"
      emptyText="暂无提现记录"
      list={list}
      row={(record) => <WithdrawRecordCard record={record} />}
    />
  );
});

function WithdrawRecordCard({ record }: { record: WithdrawRecord }) {
  const { status, rejectReason, thirdTransferNo, withdrawNo } = record;
  const { label, color } = withdrawStatusOf(record);
  const taxLine = withdrawTaxLine(record);
  return (
    <WalletCard className="p-14 text-12 text-secondary">
      <div className="flex flex-wrap items-center gap-8 text-primary">
        <p className="grow text-[1.125rem] font-black tabular-nums">{formatMoney(record.amount)}</p>
        <span
          className="shrink-0 rounded-[8px] bg-current/12 px-9 py-4 text-11 font-extrabold"
          style={{ color }}
        >
          {label}
        </span>
      </div>
      <p className="mt-7">
        {withdrawChannelLabel(record)} · {record.payoutAccountNo}
      </p>
      <p className="text-tertiary">{withdrawMoneyLine(record)}</p>
      {taxLine && <p className="text-tertiary">{taxLine}</p>}
      <TaxProcessLink breakdown={record.taxBreakdown} method={record.taxMethod} />
      <p className="text-11 text-tertiary">{formatDateTime(record.appliedAt)}</p>
      <Timeline record={record} color={color} />
      {rejectReason && (
        <p className="mt-8 text-danger">
          {status === '4' ? '失败' : '驳回'}原因：{rejectReason}
        </p>
      )}
      {thirdTransferNo && <p className="mt-8 text-11 text-tertiary">打款流水号：{thirdTransferNo}</p>}
      <p className="mt-5 text-10 text-tertiary">提现单号 {withdrawNo}</p>
    </WalletCard>
  );
}

const Timeline = ({ record, color }: { record: WithdrawRecord; color: string }) => (
  <ol className="mt-13 flex items-start">
    {withdrawSteps(record).map(({ label, time, isReached }, index) => {
      const Mark = isReached ? ReachedIcon : OpenIcon;
      return (
        <Fragment key={label}>
          {index > 0 && (
            <li
              aria-hidden="true"
              className={`mt-7 h-2 flex-1 ${isReached ? 'bg-current opacity-55' : 'bg-(--color-border)'}`}
              style={{ color }}
            />
          )}
          <li
            className={`flex w-74 flex-col items-center text-center text-10 font-bold ${isReached ? '' : 'text-tertiary'}`}
            style={{ color: isReached ? color : undefined }}
          >
            <Mark className="size-16" />
            <span className="mt-4">{label}</span>
            <span className="min-h-12 text-[0.5rem] font-normal text-tertiary">{formatDateTime(time)}</span>
          </li>
        </Fragment>
      );
    })}
  </ol>
);
