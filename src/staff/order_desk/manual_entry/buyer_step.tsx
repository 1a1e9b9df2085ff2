import { observer } from 'mobx-react-lite';
import type { CSSProperties } from 'react';
import { FormSectionCard, HintLine, LabelledField } from '@/orders/components/form_sections';
import { LoadingIndicator } from '@/ui_kit/basics/loading_indicator';
import { Tappable } from '@/ui_kit/basics/tappable';
import { SingleLineField } from '@/ui_kit/inputs/single_line_field';
import { InitialAvatar } from '@/ui_kit/media/initial_avatar';
import CheckIcon from '~icons/ic/round-check-circle';
import type { EntryBuyer } from '../order_desk_api';
import { ChoiceTiles } from './choice_tiles';
import type { EntryStepProps } from './manual_entry_view';

/** Turns off suggestions and capitals for numbers and accounts. */
const exactText = { counter: false, inputMode: 'email', spellCheck: false, autoCorrect: 'off' } as const;

/** The external order number and the buyer. */
export const BuyerStep = observer(({ form, accent }: EntryStepProps) => {
  const { texts, isUnregistered } = form.draft;
  return (
    <>
      <FormSectionCard title="第三方订单" note="创建即视为已收款">
        <div className="flex flex-col gap-12">
          <LabelledField label="第三方订单号" required>
            <SingleLineField
              {...exactText}
              value={texts.externalOrderNo}
              onChange={(externalOrderNo) => form.type({ externalOrderNo })}
              placeholder="用于对账和买家认领"
              aria-label="第三方订单号"
              maxLength={128}
              action="next"
            />
          </LabelledField>
          <HintLine text="只录站外已收款的单，不会从任何站内余额扣款。站内老板请让他在首页提交需求，系统会分配客服。" />
        </div>
      </FormSectionCard>
      <ChoiceTiles
        options={[
          { value: true, label: '买家未注册', accent },
          { value: false, label: '买家已注册', accent },
        ]}
        selected={isUnregistered}
        onSelected={form.setUnregistered}
      />
      {isUnregistered ? (
        <FormSectionCard title="未注册买家" note="买家注册后可自行认领">
          <div className="flex flex-col gap-12">
            <LabelledField label="买家标识" required>
              <SingleLineField
                value={texts.externalBuyerRef}
                onChange={(externalBuyerRef) => form.type({ externalBuyerRef })}
                placeholder="买家昵称或手机后四位，供核对"
                aria-label="买家标识"
                maxLength={80}
                counter={false}
              />
            </LabelledField>
            <HintLine text="买家注册平台后可用「绑定第三方订单」认领这一单，认领后自动进订单群。" />
          </div>
        </FormSectionCard>
      ) : (
        <KnownBuyer form={form} accent={accent} />
      )}
    </>
  );
});

const KnownBuyer = observer(({ form, accent }: EntryStepProps) => {
  const { buyer, isLookingUp, draft } = form;
  return (
    <FormSectionCard title="关联平台账号" note="仅支持按账号精确查询">
      <div className="flex flex-col gap-12">
        <div className="flex gap-8">
          <div className="min-w-0 grow">
            <SingleLineField
              {...exactText}
              value={draft.texts.buyerAccount}
              onChange={(buyerAccount) => form.type({ buyerAccount })}
              placeholder="买家的登录账号 / 手机号"
              aria-label="买家账号"
              maxLength={80}
              action="search"
              onSubmit={form.lookUpBuyer}
            />
          </div>
          <Tappable
            label="查询买家"
            disabled={isLookingUp}
            onTap={form.lookUpBuyer}
            press="shrink"
            className="flex min-h-50 w-68 shrink-0 items-center justify-center rounded-16 text-14 font-extrabold text-white"
            style={{ background: accent }}
          >
            {isLookingUp ? <LoadingIndicator className="text-white" /> : '查询'}
          </Tappable>
        </div>
        {buyer ? (
          <FoundBuyerCard buyer={buyer} accent={accent} />
        ) : (
          <HintLine text="关联后买家直接能看到这一单，不用再认领。只支持精确查询，不支持模糊搜索，避免变成枚举用户。" />
        )}
      </div>
    </FormSectionCard>
  );
});

export const buyerNameOf = ({ nickname, account }: EntryBuyer) => nickname || account;

const FoundBuyerCard = ({ buyer, accent }: { buyer: EntryBuyer; accent: string }) => (
  <div
    className="flex items-center gap-12 rounded-14 bg-(--accent)/6 p-12 dark:bg-(--accent)/14"
    style={{ '--accent': accent } as CSSProperties}
  >
    <InitialAvatar id={buyer.userId} name={buyerNameOf(buyer)} url={buyer.avatar} size={40} emptyLetter="?" />
    <div className="min-w-0 grow wrap-anywhere">
      <p className="line-clamp-2 text-14 font-bold">{buyerNameOf(buyer)}</p>
      <p className="line-clamp-2 text-11 text-secondary">
        账号 {buyer.account} · ID {buyer.userId}
      </p>
    </div>
    <CheckIcon className="size-20 shrink-0 text-(--accent)" />
  </div>
);
