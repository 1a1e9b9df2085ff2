import { makeAutoObservable } from 'mobx';
import { observer } from 'mobx-react-lite';
import { fetchIsProvider } from '@/core/session/account_roles';
import { accountIdOf } from '@/core/session/accounts';
import { loadCurrentUserRecord, loadOwnDisplayInfo } from '@/core/session/current_user';
import { textOf } from '@/core/values/readers';
import { HomeHeaderBackdrop } from '@/home/home_header';
import { loadOperationsProfile } from '@/provider/center/provider_service';
import { SettingsGroupCard, SettingsNavRow } from '@/ui_kit/basics/settings_rows';
import { PrettyIdBadge } from '@/ui_kit/chips/pretty_id_badge';
import { InitialAvatar } from '@/ui_kit/media/initial_avatar';
import { push, pushWhenReady } from '@/ui_kit/navigation';
import { type ScreenScope, useScreen } from '@/ui_kit/screen_model';
import SettingsIcon from '~icons/ic/outline-settings';
import WalletIcon from '~icons/ic/round-account-balance-wallet';
import ServedIcon from '~icons/ic/round-assignment-turned-in';
import HallIcon from '~icons/ic/round-campaign';
import ContactsIcon from '~icons/ic/round-contacts';
import RankIcon from '~icons/ic/round-leaderboard';
import BindIcon from '~icons/ic/round-link';
import BadgeIcon from '~icons/ic/round-military-tech';
import BoughtIcon from '~icons/ic/round-receipt-long';
import SecurityIcon from '~icons/ic/round-security';
import TagIcon from '~icons/ic/round-sell';
import SkillIcon from '~icons/ic/round-sports-esports';
import { pages } from '../navigation/pages';
import type { TabPage } from './tab_page';

class PlainMeScreen {
  isProvider = false;

  constructor(readonly scope: ScreenScope) {
    makeAutoObservable(this, { scope: false }, { autoBind: true });
  }

  load() {
    return this.scope.latest('role', fetchIsProvider, (isProvider) => {
      this.isProvider = isProvider;
    });
  }

  editSkills() {
    return this.scope.act('skills', () =>
      pushWhenReady(pages.skillsEditor, async () => {
        const { profile } = await loadOperationsProfile();
        return profile && { profile };
      }),
    );
  }

  editTags() {
    return this.scope.act('tags', () =>
      pushWhenReady(pages.tagsEditor, async () => ({ shop: (await loadOperationsProfile()).shop })),
    );
  }
}

/** Until the page "我的" stands, these rows lead to what is built of it. */
export const PlainMeTab: TabPage = observer(({ bottomSpace }) => {
  const screen = useScreen((scope) => new PlainMeScreen(scope));
  return (
    <div className="h-full scroll-y" style={{ paddingBottom: bottomSpace }}>
      <Self />
      <div className="relative flex flex-col gap-12 px-16">
        <SettingsGroupCard>
          <SettingsNavRow
            icon={BoughtIcon}
            tint="var(--color-accent)"
            title="我买的服务"
            subtitle="跟进服务进度与纠纷"
            onTap={() => push(pages.myOrders, { side: 'buyer' })}
          />
          <SettingsNavRow
            icon={BindIcon}
            tint="var(--color-companion)"
            title="绑定订单"
            subtitle="找回你在站外购买的服务"
            onTap={() => push(pages.bindExternalOrder)}
          />
          {screen.isProvider && (
            <>
              <SettingsNavRow
                icon={HallIcon}
                tint="var(--color-coaching)"
                title="接单大厅"
                subtitle="抢先接下正在等人的订单"
                onTap={() => push(pages.orderHall)}
              />
              <SettingsNavRow
                icon={ServedIcon}
                tint="var(--color-confirm)"
                title="我的接单"
                subtitle="接单、履约并提交服务结果"
                onTap={() => push(pages.myOrders, { side: 'provider' })}
              />
            </>
          )}
        </SettingsGroupCard>
        <SettingsGroupCard>
          <SettingsNavRow
            icon={WalletIcon}
            tint="var(--color-warning)"
            title="我的钱包"
            subtitle="金豆充值、收支与提现"
            onTap={() => push(pages.wallet)}
          />
          <SettingsNavRow
            icon={ContactsIcon}
            tint="var(--color-accent)"
            title="联系人与群聊"
            subtitle="好友、群聊与黑名单"
            onTap={() => push(pages.contacts)}
          />
          <SettingsNavRow
            icon={RankIcon}
            tint="var(--color-warning)"
            title="大神排行榜"
            subtitle="看看谁接单最多、评分最高"
            onTap={() => push(pages.providerRank)}
          />
        </SettingsGroupCard>
        {screen.isProvider && (
          <SettingsGroupCard>
            <SettingsNavRow
              icon={SkillIcon}
              tint="var(--color-companion)"
              title="技能介绍"
              subtitle="主页上的擅长说明与图片"
              onTap={screen.editSkills}
            />
            <SettingsNavRow
              icon={TagIcon}
              tint="var(--color-coaching)"
              title="主页标签"
              subtitle="让人一眼认出你"
              onTap={screen.editTags}
            />
            <SettingsNavRow
              icon={BadgeIcon}
              tint="var(--color-warning)"
              title="勋章中心"
              subtitle="申请、佩戴与查看勋章"
              onTap={() => push(pages.badgeCentre)}
            />
          </SettingsGroupCard>
        )}
        <SettingsGroupCard>
          <SettingsNavRow
            icon={SecurityIcon}
            tint="var(--color-success)"
            title="账号与安全"
            subtitle="手机号、密码与实名认证"
            onTap={() => push(pages.accountSecurity)}
          />
          <SettingsNavRow
            icon={SettingsIcon}
            tint="var(--color-accent)"
            title="设置"
            subtitle="通知、隐私与通用设置"
            onTap={() => push(pages.settings)}
          />
        </SettingsGroupCard>
      </div>
    </div>
  );
});

const Self = () => {
  const record = loadCurrentUserRecord() ?? {};
  const { nickname, avatar } = loadOwnDisplayInfo();
  return (
    <header className="relative pt-safe">
      <HomeHeaderBackdrop />
      <div className="relative flex items-center gap-14 px-16 pt-24 pb-20">
        <span className="shrink-0 rounded-full border-3 border-surface shadow-float">
          <InitialAvatar id={accountIdOf(record)} name={nickname} url={avatar} size={70} />
        </span>
        <div className="min-w-0">
          <h1 className="mb-6 truncate text-22 font-black">{nickname || '我的'}</h1>
          <PrettyIdBadge prettyId={textOf(record.username ?? record.userName)} isPretty={false} />
        </div>
      </div>
    </header>
  );
};
