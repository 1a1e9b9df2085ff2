import { observer } from 'mobx-react-lite';
import { ServiceTypeIcon } from '@/games/service_marks';
import { serviceTypeAccentColor, serviceTypeShortLabel } from '@/games/service_types';
import { AmountField } from '@/orders/components/amount_field';
import { FormSectionCard, HintLine, LabelledField, OrderHintBox } from '@/orders/components/form_sections';
import { GameSection, ZoneSection } from '@/orders/components/game_section';
import { GroupedPackages } from '@/orders/components/grouped_packages';
import { RetryPill } from '@/ui_kit/basics/empty_state';
import { LoadingView } from '@/ui_kit/basics/loading_view';
import { SingleLineField } from '@/ui_kit/inputs/single_line_field';
import { TextArea } from '@/ui_kit/inputs/text_area';
import { ChoiceTiles } from './choice_tiles';
import type { EntryStepProps } from './manual_entry_view';

/** The service, game, region, and a package or a custom order. */
export const ServiceStep = observer(({ form, accent }: EntryStepProps) => {
  const { offeredTypes, isChoosingGame, draft } = form;
  return (
    <>
      {offeredTypes.length > 1 && (
        <ChoiceTiles
          options={offeredTypes.map((type) => ({
            value: type,
            label: serviceTypeShortLabel(type),
            accent: serviceTypeAccentColor(type),
            leading: (isSelected) => <ServiceTypeIcon serviceType={type} size={20} ringed={isSelected} />,
          }))}
          selected={form.serviceType}
          onSelected={form.chooseServiceType}
        />
      )}
      <GameSection
        choice={form}
        accent={accent}
        countNote="款可录"
        emptyHint="你的负责范围里没有可录单的游戏，请联系管理员调整范围"
      />
      <ZoneSection choice={form} title="买家区服" note="只推送给能接这个区服的大神" accent={accent} />
      {!isChoosingGame && (
        <>
          <ChoiceTiles
            options={[
              { value: false, label: '平台套餐', accent },
              { value: true, label: '自定义', accent },
            ]}
            selected={draft.isCustom}
            onSelected={form.setCustom}
          />
          {draft.isCustom ? (
            <CustomSection form={form} accent={accent} />
          ) : (
            <Packages form={form} accent={accent} />
          )}
        </>
      )}
    </>
  );
});

const CustomSection = observer(({ form }: EntryStepProps) => {
  const { texts } = form.draft;
  return (
    <FormSectionCard title="自定义订单" note="按渠道实收填写">
      <div className="flex flex-col gap-12">
        <LabelledField label="订单标题" required>
          <SingleLineField
            value={texts.customTitle}
            onChange={(customTitle) => form.type({ customTitle })}
            placeholder={form.serviceType === 'COACHING' ? '如：双排开黑 10 局' : '如：周末开黑 3 小时'}
            aria-label="订单标题"
            maxLength={80}
            counter={false}
            action="next"
          />
        </LabelledField>
        <LabelledField label="服务说明">
          <TextArea
            value={texts.customDescription}
            onChange={(customDescription) => form.type({ customDescription })}
            placeholder="服务内容、预计时长、注意事项，大神抢单前可见"
            aria-label="服务说明"
            maxLength={300}
            minLines={2}
            maxLines={4}
          />
        </LabelledField>
        <LabelledField label="订单金额" required>
          <AmountField
            value={texts.customAmount}
            onChange={(customAmount) => form.type({ customAmount })}
            suffix={form.amountRange}
          />
        </LabelledField>
        <HintLine text="金额填买家在渠道实付的金额，大神收益按这个金额分成。自定义单会推送给该游戏方向的全部大神，不按上架的套餐限制。" />
      </div>
    </FormSectionCard>
  );
});

const Packages = observer(({ form, accent }: EntryStepProps) => (
  <section className="flex flex-col gap-10">
    <div className="flex items-baseline gap-12 px-2">
      <h2 className="shrink-0 text-15 font-extrabold">服务套餐</h2>
      <span className="ms-auto truncate text-11 text-secondary">可选范围已按你的负责范围过滤</span>
    </div>
    <PackageList form={form} accent={accent} />
  </section>
));

const PackageList = observer(({ form, accent }: EntryStepProps) => {
  const { groups, group, template, optionsFailure, zone } = form;
  if (group) {
    return (
      <GroupedPackages
        groups={groups}
        group={group}
        chosen={template}
        accent={accent}
        summaryOf={({ serviceSpec }) => serviceSpec}
        inYuan
        onGroup={form.chooseGroup}
        onChosen={form.chooseTemplate}
      />
    );
  }
  if (form.isLoadingPackages) return <LoadingView size={32} caption="正在加载套餐" fill={false} />;
  if (optionsFailure) return <RetryPill message={optionsFailure} onRetry={form.loadOptions} />;
  if (!form.hasPackages) return <OrderHintBox text="该游戏暂未开放这类服务的套餐" />;
  return <OrderHintBox text={`「${zone?.name ?? ''}」暂无适用的套餐，可换个区服或改用自定义`} />;
});
