import type { CSSProperties } from 'react';
import { formatDateTime } from '@/core/values/times';
import { IconTile } from '@/ui_kit/basics/icon_tile';
import { Tappable } from '@/ui_kit/basics/tappable';
import { GoldBeanAmount } from '@/ui_kit/money';
import { showContentSheet } from '@/ui_kit/overlays/content_sheet';
import ChevronIcon from '~icons/ic/round-chevron-right';
import { WalletCard } from '../components/wallet_card';
import { walletLogLook } from './log_look';
import { categoryLabels, walletLogCategory, walletLogTitle } from './log_vocabulary';
import type { WalletLog } from './wallet_log';
import { WalletLogDetailSheet } from './wallet_log_detail_sheet';

const openDetail = (log: WalletLog) =>
  showContentSheet({ title: '流水详情', body: () => <WalletLogDetailSheet log={log} /> });

/** A change of the balance. A tap opens its details. */
export function WalletLogRow({ log }: { log: WalletLog }) {
  const { color, icon } = walletLogLook(log);
  const title = walletLogTitle(log);
  return (
    <WalletCard className="overflow-hidden">
      <Tappable
        onTap={() => openDetail(log)}
        press="tint"
        className="flex w-full flex-wrap items-center gap-y-4 py-13 ps-14 pe-10 text-start"
      >
        <IconTile icon={icon} color={color} size={42} />
        <span className="ms-12 me-8 min-w-0 flex-1 basis-[5rem]">
          <span className="block truncate text-14 font-bold">{title}</span>
          <span className="mt-3 flex flex-wrap items-center gap-x-6 gap-y-2">
            <span
              className="shrink-0 rounded-[5px] bg-(--tone)/10 px-5 py-1 text-10 font-bold text-tone"
              style={{ '--tone': color } as CSSProperties}
            >
              {categoryLabels[walletLogCategory(log)]}
            </span>
            <span className="truncate text-11 text-tertiary">{formatDateTime(log.createdAt)}</span>
          </span>
        </span>
        <span className="ms-auto flex shrink-0 flex-col items-end gap-2">
          <GoldBeanAmount
            amount={log.change}
            iconSize={15}
            showPlus
            className={`text-16 font-black ${log.change >= 0 ? 'text-success' : ''}`}
          />
          <span className="flex items-center gap-3 text-11 text-tertiary">
            余额
            <GoldBeanAmount amount={log.after} iconSize={11} />
          </span>
        </span>
        <ChevronIcon className="ms-4 size-18 shrink-0 text-tertiary rtl:-scale-x-100" />
      </Tappable>
    </WalletCard>
  );
}
