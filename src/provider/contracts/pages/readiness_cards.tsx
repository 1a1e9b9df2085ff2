import { serviceTypeShortLabel } from '@/games/service_types';
import { GameIcon } from '@/ui_kit/media/game_icon';
import type { ProviderOperationsProfile, ServiceAuthorization } from '../../centre/provider_record';
import type { ProviderContract } from '../contract_records';
import { section } from './contract_parts';
import { contractCounts, primaryAuthorization, readinessFacts, readinessStatusText } from './shop_readiness';

const gameOf = ({ gameId, gameName, gameIconUrl }: ServiceAuthorization) => ({
  id: gameId,
  name: gameName,
  iconUrl: gameIconUrl,
  themeColor: 'var(--color-accent)',
});

/** The missing steps for selling. */
export function ShopReadinessCard({ data }: { data: ProviderOperationsProfile }) {
  const { authorizations } = data;
  return (
    <section className={section}>
      <dl className="flex flex-col gap-10 text-13">
        {readinessFacts(data).map(([label, value]) => (
          <div key={label} className="flex justify-between gap-12">
            <dt className="text-secondary">{label}</dt>
            <dd className="font-extrabold tabular-nums">{value}</dd>
          </div>
        ))}
      </dl>
      {authorizations.length > 0 && (
        <ul className="mt-14 flex flex-col gap-12 border-t pt-14">
          {authorizations.map((authorization) => (
            <AuthorizationRow key={authorization.id} authorization={authorization} />
          ))}
        </ul>
      )}
      {authorizations.some(({ zoneIds }) => zoneIds.length) && (
        <p className="mt-12 text-11 text-secondary">区服可在大神中心「接单区服」里修改</p>
      )}
    </section>
  );
}

function AuthorizationRow({ authorization }: { authorization: ServiceAuthorization }) {
  const { gameName, gameIconUrl, serviceType, zoneNames, status, decisionReason } = authorization;
  const parts = [gameName || '未知游戏', serviceTypeShortLabel(serviceType), zoneNames.join(' / ')];
  return (
    <li className="flex gap-10">
      {gameIconUrl && <GameIcon game={gameOf(authorization)} size={24} radius={6} />}
      <div className="min-w-0 grow pt-2 text-12">
        <p className="wrap-anywhere">{parts.filter(Boolean).join(' · ')}</p>
        {decisionReason && <p className="mt-2 text-11 text-secondary wrap-anywhere">{decisionReason}</p>}
      </div>
      <span
        className={`shrink-0 pt-2 text-12 font-bold ${status === 'ACTIVE' ? 'text-accent' : 'text-secondary'}`}
      >
        {readinessStatusText(status)}
      </span>
    </li>
  );
}

interface ArchiveCardProps {
  data: ProviderOperationsProfile;
  contracts: readonly ProviderContract[];
}

/** The provider's status and contract counts. */
export function ProviderArchiveCard({ data, contracts }: ArchiveCardProps) {
  const { profile } = data;
  const primary = primaryAuthorization(data);
  return (
    <section className={section}>
      <div className="flex items-center gap-12">
        {primary && <GameIcon game={gameOf(primary)} size={48} radius={14} />}
        <div className="min-w-0">
          <h2 className="text-15 font-extrabold wrap-anywhere">{profile?.displayName || '大神档案'}</h2>
          {profile?.providerNo && (
            <p className="mt-2 text-12 text-secondary tabular-nums">
              {[`编号 ${profile.providerNo}`, primary?.gameName].filter(Boolean).join(' · ')}
            </p>
          )}
        </div>
      </div>
      {profile?.introduction && (
        <p className="mt-10 line-clamp-6 text-12 text-secondary wrap-anywhere">{profile.introduction}</p>
      )}
      <dl className="mt-14 grid grid-cols-4 border-t pt-14 text-center">
        {contractCounts(contracts).map(([label, count]) => (
          <div key={label} className="flex flex-col-reverse gap-2">
            <dt className="text-11 text-secondary">{label}</dt>
            <dd className="text-19 font-black tabular-nums">{count}</dd>
          </div>
        ))}
      </dl>
    </section>
  );
}
