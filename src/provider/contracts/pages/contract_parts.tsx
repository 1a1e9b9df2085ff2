import type { CSSProperties } from 'react';
import { TonePill } from '@/ui_kit/chips/tone_pill';
import { GameIcon } from '@/ui_kit/media/game_icon';
import { parseHexColor } from '@/ui_kit/theme/hex_color';
import { centreCard } from '../../centre/centre_card';
import {
  type ContractScope,
  contractScopeLabel,
  contractStatusColor,
  contractStatusText,
} from '../contract_records';
import { type Attachment, attachmentAt } from '../copies/attachment';
import { AttachmentGrid } from '../copies/attachment_grid';

export const section = `p-16 ${centreCard}`;
export const sectionTitle = 'text-15 font-extrabold';

export const ContractStatusPill = ({ status }: { status: string }) => (
  <TonePill
    label={contractStatusText(status)}
    tone={contractStatusColor(status)}
    className="text-[0.6875rem] dark:brightness-125"
  />
);

/** Converts a scope for `GameIcon`. */
export const gameOfScope = ({ gameId, gameName, gameIconUrl, themeColor }: ContractScope) => ({
  id: gameId,
  name: gameName,
  iconUrl: gameIconUrl,
  themeColor: parseHexColor(themeColor, 'var(--color-accent)'),
});

/** The directions of a contract, with a hint for its owner on changing regions. */
export function ContractScopes({ scopes, isOwn }: { scopes: readonly ContractScope[]; isOwn: boolean }) {
  return (
    <section className={section}>
      <h2 className={sectionTitle}>合同覆盖服务</h2>
      {scopes.length ? (
        <ul className="mt-12 flex flex-wrap gap-7">
          {scopes.map((scope, index) => (
            <ScopeChip key={index} scope={scope} />
          ))}
        </ul>
      ) : (
        <p className="mt-8 text-12 text-secondary">暂无服务方向</p>
      )}
      {isOwn && scopes.some(({ zoneNames }) => zoneNames.length) && (
        <p className="mt-10 text-11 text-secondary">区服可在大神中心「接单区服」里修改</p>
      )}
    </section>
  );
}

function ScopeChip({ scope }: { scope: ContractScope }) {
  const game = gameOfScope(scope);
  return (
    <li
      className="flex max-w-full items-center gap-6 rounded-[9px] bg-(--tone)/12 px-8 py-6 text-12 font-bold text-tone dark:bg-(--tone)/20"
      style={{ '--tone': game.themeColor } as CSSProperties}
    >
      <GameIcon game={game} size={20} />
      <span className="min-w-0 wrap-anywhere">{contractScopeLabel(scope)}</span>
    </li>
  );
}

/** The uploaded copies of one side. */
export const SentCopies = ({
  title,
  urls,
  none,
}: {
  title: string;
  urls: readonly string[];
  none: string;
}) => {
  const attachments: Attachment[] = urls.map(attachmentAt);
  return (
    <section className={section}>
      <h2 className={`mb-12 ${sectionTitle}`}>{title}</h2>
      {attachments.length ? (
        <AttachmentGrid attachments={attachments} />
      ) : (
        <p className="text-12 text-secondary">{none}</p>
      )}
    </section>
  );
};
