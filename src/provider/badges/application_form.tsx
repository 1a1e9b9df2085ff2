import { observer } from 'mobx-react-lite';
import { GradientPrimaryButton } from '@/ui_kit/basics/action_buttons';
import { EmptyStateView } from '@/ui_kit/basics/empty_state';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { UploadImageGrid } from '@/ui_kit/files/upload_image_grid';
import { DraftNotice } from '@/ui_kit/inputs/draft_notice';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import UnavailableIcon from '~icons/ic/round-event-busy';
import { ApplicationField } from './application_field';
import { BadgeApplicationScreen } from './application_screen';
import { type Badge, canApply, isHeld, isPhotoBadge } from './badge_records';
import { BadgeCard } from './pages/badge_card';
import { BadgeIcon } from './pages/badge_icon';

/** Closes with true after the application was sent. */
export const BadgeApplicationForm: PageView<{ badge: Badge }, boolean> = ({ badge, close }) => {
  const screen = useScreen((scope) => new BadgeApplicationScreen(scope, badge, close));
  return (
    <PageFrame
      title={`${isHeld(badge) ? '更新' : '申请'}${badge.shortName || badge.badgeName}`}
      subtitle={isPhotoBadge(badge) ? '本次提交将整组替换审核通过后的认证照片' : '资料仅用于本次审核'}
      className="scroll-y"
    >
      {canApply(badge) ? (
        <ApplicationCards screen={screen} />
      ) : (
        <EmptyStateView
          icon={UnavailableIcon}
          title="当前不可申请"
          description={badge.ineligibleReason ?? '勋章状态已变化，请返回勋章中心刷新'}
        />
      )}
    </PageFrame>
  );
};

const ApplicationCards = observer(({ screen }: { screen: BadgeApplicationScreen }) => {
  const { badge, fields, photos, isSubmitting } = screen;
  return (
    <div className="px-16 pt-8 pb-[calc(env(safe-area-inset-bottom,0px)+28px)]">
      <fieldset disabled={isSubmitting} className="flex min-w-0 flex-col gap-12">
        <DraftNotice draft={screen.draft} />
        <BadgeIntroduction badge={badge} />
        <BadgeCard title="申请资料" note="请如实填写，带 * 的项目为必填">
          <div className="flex flex-col gap-14">
            {fields.map((field) => (
              <ApplicationField key={field.key} field={field} screen={screen} />
            ))}
          </div>
        </BadgeCard>
        {photos.maxCount > 0 && (
          <BadgeCard
            title="图片凭证"
            note={`${badge.evidenceMinCount}–${photos.maxCount} 张，单张不超过 5MB`}
          >
            <UploadImageGrid pictures={photos} />
          </BadgeCard>
        )}
      </fieldset>
      <div className="mt-20">
        <GradientPrimaryButton
          flat
          label={isPhotoBadge(badge) && isHeld(badge) ? '提交更新审核' : '提交申请'}
          busy={isSubmitting}
          onPressed={screen.submit}
        />
      </div>
    </div>
  );
});

const BadgeIntroduction = ({ badge }: { badge: Badge }) => (
  <BadgeCard>
    <div className="flex items-center gap-14">
      <BadgeIcon badge={badge} size={58} />
      <div className="min-w-0 flex-1">
        <h2 className="text-15 font-extrabold wrap-anywhere">{badge.badgeName}</h2>
        <p className="mt-4 line-clamp-6 text-12 wrap-anywhere text-secondary">
          {badge.obtainDescription || '提交后将由平台审核'}
        </p>
      </div>
    </div>
  </BadgeCard>
);
