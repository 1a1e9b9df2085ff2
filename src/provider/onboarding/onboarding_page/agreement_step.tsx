import { pages } from '@/app/navigation/pages';
import { Tappable } from '@/ui_kit/basics/tappable';
import { push } from '@/ui_kit/navigation';
import type { Icon } from '@/ui_kit/theme/icon';
import WalletIcon from '~icons/ic/round-account-balance-wallet';
import CheckIcon from '~icons/ic/round-check';
import ChevronIcon from '~icons/ic/round-chevron-right';
import WarningIcon from '~icons/ic/round-gpp-maybe';
import HandshakeIcon from '~icons/ic/round-handshake';
import { section, TicketCard } from './cards';

const redLines: [rule: string, explanation: string][] = [
  ['订单只走平台', '私下收款、引导玩家绕开平台，会被扣保证金并取消资格'],
  ['不碰敏感信息', '不向玩家索要游戏账号密码、支付密码、短信验证码'],
  ['服务全程留痕', '开始与完成都要上传截图，方便玩家与平台核对'],
];

interface AgreementDocument {
  documentKey: string;
  title: string;
  summary: string;
  icon: Icon;
}

const documents: AgreementDocument[] = [
  {
    documentKey: 'provider_service_agreement',
    title: '大神服务协议',
    summary: '入驻条件、接单规范、考核与违规处理',
    icon: HandshakeIcon,
  },
  {
    documentKey: 'provider_deposit_rules',
    title: '保证金与结算规则',
    summary: '保证金怎么缴、什么时候退，收入怎么结算',
    icon: WalletIcon,
  },
];

interface AgreementStepProps {
  accepted: boolean;
  onToggle: () => void;
}

/** The agreement with its main points. */
export const AgreementStep = ({ accepted, onToggle }: AgreementStepProps) => (
  <>
    <TicketCard
      colors="from-[#f43f5e] to-[#be123c]"
      icon={WarningIcon}
      head={
        <>
          <h2 className="text-22 font-black">三条红线</h2>
          <p className="mt-4 text-13 text-white/90">其他都好商量，这三条碰了直接出局</p>
        </>
      }
    >
      <ol className="flex flex-col gap-8">
        {redLines.map(([rule, explanation], index) => (
          <li
            key={rule}
            className="flex items-center gap-12 rounded-14 bg-danger/6 px-12 py-11 dark:bg-danger/12"
          >
            <span
              aria-hidden="true"
              className="w-[2.25rem] shrink-0 text-[1.625rem] leading-none font-black text-transparent tabular-nums [-webkit-text-stroke:1.4px_var(--color-danger)]"
            >
              0{index + 1}
            </span>
            <span className="min-w-0">
              <span className="block text-14 font-extrabold">{rule}</span>
              <span className="mt-2 block text-12 text-secondary">{explanation}</span>
            </span>
          </li>
        ))}
      </ol>
    </TicketCard>
    <section className={section}>
      <h2 className="flex items-center gap-8 text-15 font-extrabold">
        入驻协议
        <span className="rounded-full bg-[#f5a524]/14 px-8 py-2 text-11 font-bold text-tone [--tone:#f5a524]">
          必读
        </span>
      </h2>
      <div className="mt-12 flex flex-col gap-8">
        {documents.map((document) => (
          <DocumentTile key={document.documentKey} document={document} />
        ))}
      </div>
      <ConsentBox accepted={accepted} onToggle={onToggle} />
    </section>
  </>
);

const DocumentTile = ({
  document: { documentKey, title, summary, icon: Drawing },
}: {
  document: AgreementDocument;
}) => (
  <Tappable
    onTap={() => push(pages.legalDocument, { documentKey, title })}
    className="flex w-full items-center gap-12 rounded-14 bg-page-background p-12 text-start"
  >
    <span className="flex size-38 shrink-0 items-center justify-center rounded-12 bg-linear-to-br from-brand to-brand-deep text-white">
      <Drawing className="size-20" />
    </span>
    <span className="min-w-0 grow">
      <span className="block text-14 font-bold">《{title}》</span>
      <span className="mt-2 block text-12 text-secondary">{summary}</span>
    </span>
    <ChevronIcon className="size-20 shrink-0 text-tertiary rtl:-scale-x-100" />
  </Tappable>
);

const ConsentBox = ({ accepted, onToggle }: AgreementStepProps) => (
  <Tappable
    role="checkbox"
    aria-checked={accepted}
    onTap={onToggle}
    quiet={accepted}
    className={`mt-14 flex min-h-52 w-full items-center gap-10 rounded-14 border px-14 text-start text-14 font-bold ${
      accepted
        ? 'border-(--color-accent)/55 bg-(--color-accent)/10 text-accent'
        : 'border-transparent bg-page-background'
    }`}
  >
    <span
      className={`flex size-20 shrink-0 items-center justify-center rounded-6 border-[1.5px] ${
        accepted ? 'border-transparent bg-accent text-white' : 'border-(--text-color-tertiary)'
      }`}
    >
      {accepted && <CheckIcon className="size-16" />}
    </span>
    {accepted ? '已同意，准备出发' : '我已阅读并同意以上两份协议'}
  </Tappable>
);
