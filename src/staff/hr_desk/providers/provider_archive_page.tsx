import { observer } from 'mobx-react-lite';
import { ContractArchiveList } from '@/provider/contracts/pages/contract_archive_list';
import { AwaitedView } from '@/ui_kit/basics/awaited_view';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { InitialAvatar } from '@/ui_kit/media/initial_avatar';
import { NetworkImageView } from '@/ui_kit/media/network_image_view';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import ChatIcon from '~icons/ic/round-forum';
import { directionText } from '../../components/work_texts';
import { WorkbenchActionButton } from '../../components/workbench_action_button';
import { WorkbenchCard } from '../../components/workbench_card';
import type { HrProviderArchive, HrProviderAuthorization, HrProviderRelation } from '../hr_records';
import { authorizationStatusLabel, shopStatusLabel } from '../hr_words';
import { BenefitCard } from './benefit_card';
import { ProviderArchiveScreen } from './provider_archive_screen';

interface ArchiveParams {
  relationId: string;
  /** The record from the list, shown until the page has loaded. */
  relation?: HrProviderRelation;
}

export const HrProviderArchivePage: PageView<ArchiveParams> = observer(({ relationId, relation: known }) => {
  const screen = useScreen((scope) => new ProviderArchiveScreen(scope, relationId, known));
  const { archive, relation, failure } = screen;
  return (
    <PageFrame title="大神详情" subtitle={relation?.nickname} className="scroll-y">
      {archive ? (
        <div className="flex flex-col gap-12 px-16 pt-8 pb-[calc(env(safe-area-inset-bottom,0px)+30px)]">
          <Identity screen={screen} archive={archive} />
          <Shop archive={archive} />
          <WorkbenchCard className="grid grid-cols-2 p-16 text-center">
            <CountTile label="进行中订单" count={archive.openOrderCount} />
            <CountTile label="处理中纠纷" count={archive.openDisputeCount} alarming />
          </WorkbenchCard>
          {archive.member && <BenefitCard screen={screen} member={archive.member} />}
          <Authorizations authorizations={archive.relation.authorizations} />
          <h2 className="mt-4 -mb-3 text-15 font-extrabold">合同档案（{archive.contracts.length}）</h2>
          <ContractArchiveList contracts={archive.contracts} onOpen={screen.openContract} />
        </div>
      ) : (
        <AwaitedView
          loadingText="正在加载大神档案"
          failure={failure}
          failureTitle="大神档案加载失败"
          onRetry={screen.load}
        />
      )}
    </PageFrame>
  );
});

interface IdentityProps {
  screen: ProviderArchiveScreen;
  archive: HrProviderArchive;
}

const Identity = observer(({ screen, archive }: IdentityProps) => {
  const { relation, displayName, providerNo, introduction } = archive;
  const { publicUserId, nickname, avatar } = relation;
  const { canContact, isOpeningChat } = screen;
  return (
    <WorkbenchCard>
      <div className="flex items-center gap-12">
        <InitialAvatar id={publicUserId} name={nickname} url={avatar} size={54} emptyLetter="神" />
        <div className="min-w-0 grow text-11 text-secondary tabular-nums">
          <h2 className="text-[1.0625rem] font-black text-primary wrap-anywhere">
            {displayName || nickname}
          </h2>
          <p>{publicUserId}</p>
          {providerNo && <p>大神编号 {providerNo}</p>}
        </div>
      </div>
      {introduction && <p className="mt-12 text-12 wrap-anywhere">{introduction}</p>}
      <WorkbenchActionButton
        icon={ChatIcon}
        label={isOpeningChat ? '正在进入' : '联系大神'}
        onTap={canContact && !isOpeningChat ? screen.contact : undefined}
        className="mt-14 w-full"
      />
    </WorkbenchCard>
  );
});

function Shop({ archive }: { archive: HrProviderArchive }) {
  const { shopName, shopAnnouncement, shopTags, shopCoverUrl, shopStatus } = archive;
  return (
    <WorkbenchCard>
      <h2 className="text-15 font-extrabold">店铺资料</h2>
      {shopName ? (
        <div className="mt-9 text-12">
          {shopCoverUrl && (
            <NetworkImageView
              url={shopCoverUrl}
              namespace="staff_provider_shop"
              placeholder={<span className="block size-full bg-page-background" />}
              className="mb-9 aspect-16/7 w-full rounded-12"
            />
          )}
          <p className="text-14 font-extrabold wrap-anywhere">{shopName}</p>
          {shopAnnouncement && <p className="mt-2 wrap-anywhere">{shopAnnouncement}</p>}
          {shopTags.length > 0 && (
            <ul className="mt-8 flex flex-wrap gap-6">
              {shopTags.map((tag) => (
                <li key={tag} className="rounded-[8px] bg-accent-tint px-8 py-5 text-10 leading-none">
                  {tag}
                </li>
              ))}
            </ul>
          )}
          <p className="mt-5 text-11 text-secondary">状态：{shopStatusLabel(shopStatus)}</p>
        </div>
      ) : (
        <p className="mt-9 text-12 text-secondary">暂未创建店铺</p>
      )}
    </WorkbenchCard>
  );
}

interface CountTileProps {
  label: string;
  count: number;
  /** Highlights the number if it is above 0. */
  alarming?: boolean;
}

const CountTile = ({ label, count, alarming }: CountTileProps) => (
  <div>
    <p className={`text-[1.125rem] font-black tabular-nums ${alarming && count > 0 ? 'text-danger' : ''}`}>
      {count}
    </p>
    <p className="text-10 text-secondary">{label}</p>
  </div>
);

const statusColors: Readonly<Record<string, string>> = {
  ACTIVE: 'text-tone tone-success',
  SUSPENDED: 'text-tone tone-warning',
};

const Authorizations = ({ authorizations }: { authorizations: readonly HrProviderAuthorization[] }) => (
  <WorkbenchCard>
    <h2 className="text-15 font-extrabold">服务方向（{authorizations.length}）</h2>
    {authorizations.length ? (
      <ul className="mt-4">
        {authorizations.map((authorization) => {
          const { gameId, serviceType, status, suspensionSource } = authorization;
          return (
            <li key={`${gameId}-${serviceType}`} className="flex gap-12 py-5 text-12 font-bold">
              <span className="min-w-0 grow wrap-anywhere">{directionText(authorization)}</span>
              <span className={`shrink-0 text-11 ${statusColors[status] ?? 'text-secondary'}`}>
                {authorizationStatusLabel(status, suspensionSource)}
              </span>
            </li>
          );
        })}
      </ul>
    ) : (
      <p className="mt-9 text-12 text-secondary">暂无服务授权</p>
    )}
  </WorkbenchCard>
);
