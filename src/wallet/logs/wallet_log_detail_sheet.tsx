import { observer } from 'mobx-react-lite';
import type { CSSProperties, ReactNode } from 'react';
import { RetryPill } from '@/ui_kit/basics/empty_state';
import { LoadingIndicator } from '@/ui_kit/basics/loading_indicator';
import { Tappable } from '@/ui_kit/basics/tappable';
import { firstLetter } from '@/ui_kit/media/first_letter';
import { NetworkImageView } from '@/ui_kit/media/network_image_view';
import { GoldBeanAmount } from '@/ui_kit/money';
import { copyTextWithToast } from '@/ui_kit/overlays/copy_text';
import { useScreen } from '@/ui_kit/screen_model';
import CopyIcon from '~icons/ic/round-content-copy';
import InfoIcon from '~icons/ic/round-info';
import { type WalletLogLook, walletLogLook } from './log_look';
import { isWalletLogRefund, walletLogExplanation, walletLogTitle } from './log_vocabulary';
import type { WalletLog, WalletLogCounterpart, WalletLogField } from './wallet_log';
import { WalletLogDetailScreen } from './wallet_log_detail_screen';

const BOX = 'rounded-16 bg-(--text-color-primary)/3 dark:bg-(--text-color-primary)/5';

export const WalletLogDetailSheet = observer(({ log }: { log: WalletLog }) => {
  const screen = useScreen((scope) => new WalletLogDetailScreen(scope, log));
  const { detail, businessFields, isLoading, hasFailed } = screen;
  const look = walletLogLook(log);
  const explanation = walletLogExplanation(log);
  return (
    <div className="flex flex-col gap-14" style={{ '--tone': look.color } as CSSProperties}>
      <header className="flex flex-col items-center text-center">
        <LogPicture look={look} url={detail?.imageUrl} />
        <p className="mt-10 text-13 text-secondary">{walletLogTitle(log)}</p>
        <GoldBeanAmount
          amount={log.change}
          iconSize={28}
          showPlus
          className={`mt-6 text-[2rem] leading-tight font-black ${log.change >= 0 ? 'text-success' : ''}`}
        />
        <p className="mt-4 text-12 text-tertiary">{whatBecameOf(log)}</p>
      </header>
      {explanation && (
        <p className="flex gap-8 rounded-14 bg-(--tone)/8 p-12 text-12 text-secondary">
          <InfoIcon className="mt-1 size-15 shrink-0 text-(--tone)" />
          {explanation}
        </p>
      )}
      {detail?.counterpart && <CounterpartCard counterpart={detail.counterpart} />}
      {businessFields.length > 0 && <FieldSection title="业务信息" fields={businessFields} />}
      {!businessFields.length && (isLoading || hasFailed) && (
        <div className={`flex min-h-48 items-center justify-center py-16 ${BOX}`}>
          {isLoading ? (
            <LoadingIndicator className="text-tertiary" />
          ) : (
            <RetryPill message="详细信息暂时获取不到" onRetry={screen.load} />
          )}
        </div>
      )}
      <FieldSection title="流水信息" fields={screen.logFields} />
    </div>
  );
});

function whatBecameOf(log: WalletLog): string {
  if (log.change < 0) return '已从消费账户扣除';
  return isWalletLogRefund(log) ? '已退回到消费账户' : '已存入消费账户';
}

function LogPicture({ look: { color, icon: Drawing }, url }: { look: WalletLogLook; url?: string }) {
  if (!url) {
    return (
      <span
        className="flex size-54 items-center justify-center rounded-full bg-current/12 dark:bg-current/20"
        style={{ color }}
      >
        <Drawing className="size-27" />
      </span>
    );
  }
  return (
    <span className="size-76 rounded-22 bg-current/8 p-8 dark:bg-current/16" style={{ color }}>
      <NetworkImageView
        url={url}
        namespace="wallet_log_gift"
        fit="contain"
        placeholder={<Centred>{<Drawing className="size-30" />}</Centred>}
        className="size-full"
      />
    </span>
  );
}

const Centred = ({ children }: { children: ReactNode }) => (
  <span className="flex size-full items-center justify-center">{children}</span>
);

const CounterpartCard = ({
  counterpart: { role, nickname, avatar },
}: {
  counterpart: WalletLogCounterpart;
}) => (
  <div className={`flex items-center gap-12 p-12 ${BOX}`}>
    <NetworkImageView
      url={avatar}
      namespace="wallet_log_avatar"
      placeholder={
        <Centred>
          <span aria-hidden="true" className="text-16 font-extrabold text-(--tone)">
            {firstLetter(nickname, '')}
          </span>
        </Centred>
      }
      className="size-40 shrink-0 rounded-full bg-(--tone)/12"
    />
    <div className="min-w-0">
      <p className="text-11 text-tertiary">{role}</p>
      <p className="mt-2 truncate text-14 font-bold">{nickname}</p>
    </div>
  </div>
);

const FieldSection = ({ title, fields }: { title: string; fields: readonly WalletLogField[] }) => (
  <section>
    <h3 className="ms-4 mb-6 text-12 font-semibold text-tertiary">{title}</h3>
    <dl className={`flex flex-col divide-y px-14 ${BOX}`}>
      {fields.map((field) => (
        <FieldRow key={field.label} {...field} />
      ))}
    </dl>
  </section>
);

const FieldRow = ({ label, value, copyable }: WalletLogField) => (
  <div className="flex gap-12 py-12 text-13 leading-[1.4]">
    <dt className="max-w-[40%] min-w-72 shrink-0 text-tertiary">{label}</dt>
    <dd className="min-w-0 flex-1 text-end font-semibold wrap-anywhere">{value}</dd>
    {copyable && (
      <Tappable
        label={`复制${label}`}
        onTap={() => copyTextWithToast(value)}
        className="tap -ms-4 size-18 shrink-0 text-accent"
      >
        <CopyIcon className="size-15" />
      </Tappable>
    )}
  </div>
);
