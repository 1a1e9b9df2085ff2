import { observer } from 'mobx-react-lite';
import type { ProviderEntitlement } from '@/member/centre/provider_entitlement';
import { Tappable } from '@/ui_kit/basics/tappable';
import { NetworkImageView } from '@/ui_kit/media/network_image_view';
import ContractIcon from '~icons/ic/round-description';
import GraceIcon from '~icons/ic/round-hourglass-top';
import AddIcon from '~icons/ic/round-playlist-add';
import TagIcon from '~icons/ic/round-sell';
import SkillIcon from '~icons/ic/round-sports-esports';
import AdviserIcon from '~icons/ic/round-support-agent';
import GamesIcon from '~icons/ic/round-view-carousel';
import VisibleIcon from '~icons/ic/round-visibility';
import PageIcon from '~icons/ic/round-wallpaper';
import PremiumIcon from '~icons/ic/round-workspace-premium';
import { CentreRow, CentreSection } from '../centre_card';
import type { HrContact } from '../provider_record';
import { authorizedGames, displayGamesSummary, type SetupTask } from '../provider_rules';
import { centreFigures } from './centre_figures';
import type { ProviderCentreScreen } from './provider_centre_screen';

interface RowsProps {
  screen: ProviderCentreScreen;
}

/** The rows about the public home page. */
export const HomePageRows = observer(({ screen }: RowsProps) => {
  const { profile, shop, authorizations = [] } = screen.data ?? {};
  const { editable } = screen.access;
  const edit = (part: SetupTask['key']) => (editable ? () => screen.editHomePage(part) : undefined);
  return (
    <CentreSection title="主页经营">
      {profile && (
        <CentreRow
          icon={VisibleIcon}
          color="var(--color-success)"
          title="展示在大神列表"
          subtitle={
            profile.homeListVisible ? '老板能在首页大神列表刷到你' : '已隐藏，主页、收藏和私聊不受影响'
          }
          isOn={screen.isInList}
          busy={screen.scope.isBusy('visibility')}
          onTap={screen.toggleListVisibility}
        />
      )}
      <CentreRow
        icon={PageIcon}
        color="var(--color-accent)"
        title="编辑大神主页"
        subtitle="封面、主页图片和公告"
        onTap={edit('cover')}
      />
      <CentreRow
        icon={SkillIcon}
        color="var(--color-companion)"
        title="游戏技能"
        subtitle={profile?.skillText || '还没写技能，老板看不到你的拿手活'}
        onTap={edit('skill')}
      />
      {profile && authorizedGames(authorizations).length > 1 && (
        <CentreRow
          icon={GamesIcon}
          color="var(--color-coaching)"
          title="展示游戏"
          subtitle={displayGamesSummary(profile, authorizations)}
          onTap={editable ? screen.chooseDisplayGames : undefined}
        />
      )}
      <CentreRow
        icon={TagIcon}
        color="var(--color-confirm)"
        title="主页标签"
        subtitle="添加擅长标签，更容易被搜到"
        tags={shop?.tags}
        onTap={edit('tags')}
      />
    </CentreSection>
  );
});

/** The rows about contracts and entitlements. */
export const ContractRows = observer(({ screen }: RowsProps) => {
  const { entitlement } = centreFigures;
  const isInGrace = entitlement?.grace !== undefined;
  return (
    <CentreSection title="合约与权益">
      <CentreRow
        icon={ContractIcon}
        color="var(--color-accent)"
        title="我的合同"
        subtitle="全部合同、覆盖方向与双方资料"
        onTap={screen.openContracts}
      />
      <CentreRow
        icon={PremiumIcon}
        color="var(--color-warning)"
        title={entitlementTitle(entitlement)}
        subtitle={entitlementText(entitlement)}
        onTap={screen.openBenefits}
      />
      <CentreRow
        icon={AddIcon}
        color="var(--color-success)"
        title="新增游戏与服务"
        subtitle={isInGrace ? '额度调整宽限中，请先处理需要保留的方向' : '已有方向不可移除，仅申请新的方向'}
        onTap={isInGrace ? undefined : screen.addDirections}
      />
      {isInGrace && (
        <CentreRow
          icon={GraceIcon}
          color="var(--color-danger)"
          title="额度调整宽限中"
          subtitle="选择希望保留的游戏与服务方向"
          onTap={screen.chooseRetainedDirections}
        />
      )}
      <AdviserRow
        adviser={screen.data?.currentHr}
        opening={screen.scope.isBusy('adviser')}
        onOpen={screen.openAdviserChat}
      />
    </CentreSection>
  );
});

function entitlementTitle(entitlement: ProviderEntitlement | undefined): string {
  if (!entitlement) return '大神权益';
  return entitlement.vipActive ? `${entitlement.levelName} 大神权益` : '开通大神权益';
}

function entitlementText(entitlement: ProviderEntitlement | undefined): string {
  if (!entitlement) return '查看权益与可用额度';
  const { memberRequired, provider, vipActive, maxGames, maxServicesPerGame } = entitlement;
  if (memberRequired && provider && !vipActive) return '开通权益后才能接单，并恢复主页展示';
  return `最多 ${maxGames} 个游戏 · 每游戏 ${maxServicesPerGame} 个服务`;
}

interface AdviserRowProps {
  adviser: HrContact | undefined;
  opening: boolean;
  onOpen: () => void;
}

const AdviserRow = ({ adviser, opening, onOpen }: AdviserRowProps) => (
  <div className="flex items-center gap-12 p-10">
    <NetworkImageView
      url={adviser?.avatar}
      namespace="provider_hr_avatar"
      cacheKey={adviser?.publicUserId || adviser?.imUserId}
      placeholder={
        <span className="flex size-full items-center justify-center bg-confirm/14 text-confirm">
          <AdviserIcon className="size-20" />
        </span>
      }
      className="size-38 rounded-12"
    />
    <div className="min-w-0 grow">
      <p className="truncate text-14 font-extrabold">{adviser?.nickname || '暂未绑定'}</p>
      <p className="mt-3 text-12 text-tertiary">专属人事顾问</p>
    </div>
    <Tappable
      disabled={!adviser || opening}
      onTap={onOpen}
      className={`tap min-h-32 shrink-0 rounded-10 px-14 text-12 font-extrabold ${
        adviser ? 'bg-accent text-on-accent' : 'bg-page-background text-tertiary'
      }`}
    >
      {opening ? '进入中' : '联系'}
    </Tappable>
  </div>
);
