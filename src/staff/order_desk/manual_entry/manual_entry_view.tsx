import { observer } from 'mobx-react-lite';
import { serviceTypeAccentColor } from '@/games/service_types';
import { PriceActionBar } from '@/orders/components/price_action_bar';
import { OrderStepBar } from '@/orders/components/steps';
import { AwaitedView } from '@/ui_kit/basics/awaited_view';
import { useBack } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import { BuyerStep } from './buyer_step';
import { ManualEntryForm } from './manual_entry_form';
import { ServiceStep } from './service_step';
import { WishStep } from './wish_step';

export interface EntryStepProps {
  form: ManualEntryForm;
  /** A CSS colour. */
  accent: string;
}

const steps = [
  { title: '选择服务', Content: ServiceStep, next: '下一步 · 订单与买家' },
  { title: '订单与买家', Content: BuyerStep, next: '下一步 · 填写需求' },
  { title: '填写需求', Content: WishStep, next: '提交订单' },
];
const titles = steps.map(({ title }) => title);

export const ManualEntryView = observer(() => {
  const form = useScreen((scope) => new ManualEntryForm(scope));
  const { step } = form;
  const accent = serviceTypeAccentColor(form.serviceType);
  useBack(step ? form.goBack : undefined);
  if (!form.hasOptions) {
    return (
      <AwaitedView
        loadingText="正在加载可选项"
        failure={form.optionsFailure}
        failureTitle="录单可选项加载失败"
        onRetry={form.loadOptions}
      />
    );
  }
  const { Content } = steps[step]!;
  return (
    <div className="flex size-full flex-col">
      <div className="px-16 pt-4 pb-10">
        <OrderStepBar titles={titles} step={step} accent={accent} />
      </div>
      <div key={step} className="scroll-y min-h-0 grow animate-appear">
        <div className="flex flex-col gap-12 px-16 pb-20">
          <Content form={form} accent={accent} />
        </div>
      </div>
      <EntryBottomBar form={form} accent={accent} />
    </div>
  );
});

const EntryBottomBar = observer(({ form, accent }: EntryStepProps) => {
  const { step, title, amount, draft } = form;
  const emptyTitle = draft.isCustom ? '填写订单标题与金额' : '请选择套餐';
  const busyLabel = form.isSubmitting ? '提交中…' : form.isChecking ? '核对订单号…' : undefined;
  return (
    <PriceActionBar
      label={title || emptyTitle}
      amount={amount}
      inYuan
      raised
      onBack={step ? form.goBack : undefined}
      actionLabel={busyLabel ?? steps[step]!.next}
      accent={accent}
      ready={!form.missing}
      busy={form.isBusy}
      onAction={form.goNext}
    />
  );
});
