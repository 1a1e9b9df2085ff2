/*
 * Puts the building blocks of the order and offer pages on one scrollable screen and wires them to
 * local state, so choices made in one block show up in others. The service type yields the accent
 * colour that many blocks share, and the chosen game feeds both the picker and the service card.
 * Actions do no real work: they show a toast or switch a common busy flag on for a moment.
 */
import { useState } from 'react';
import { readGameCategory } from '@/games/game_catalogue';
import { serviceTypeAccentColor } from '@/games/service_types';
import { OrderActionBar } from '@/orders/components/action_buttons';
import { AmountField } from '@/orders/components/amount_field';
import { ChosenServiceCard } from '@/orders/components/chosen_service_card';
import {
  BusyMasterNotice,
  ChoiceSection,
  FormSectionCard,
  HintLine,
  OrderHintBox,
  ServiceNoteSection,
} from '@/orders/components/form_sections';
import { GameHeaderRow, GamePickerGrid, ServiceTypeSelector } from '@/orders/components/game_choice';
import { OrderCardActions, OrderPageActions } from '@/orders/components/order_actions';
import { PriceActionBar } from '@/orders/components/price_action_bar';
import { StatusPill } from '@/orders/components/status_pill';
import { OrderStepBar, StepStrip } from '@/orders/components/steps';
import { SubmittedChip } from '@/orders/components/submitted_chip';
import { TemplateOptionRow } from '@/orders/components/template_option_row';
import type { OrderTone } from '@/orders/order_status';
import { orderGuidance } from '@/orders/rules/order_guidance';
import { readServiceOrder } from '@/orders/service_order';
import { showInfoToast } from '@/ui_kit/overlays/toasts';
import PayIcon from '~icons/ic/round-payments';
import AcceptIcon from '~icons/ic/round-person-search';
import PlayIcon from '~icons/ic/round-sports-esports';

/**
 * The index becomes the id, so the games are numbered 0 to 5, and readGameCategory turns each raw
 * record into the form the components take. The list must not be empty, because the first game is
 * the initial choice.
 */
const games = ['星陨纪元', '雪原求生', '零号特战', '云岚幻境', '方块派对', '一个名字很长的游戏'].map(
  (gameName, id) => readGameCategory({ id, gameName }),
);
/**
 * The ids are what the selection state stores, so the initial value '1' has to match one of them.
 * The second name is long enough to show how a row copes with wrapping.
 */
const templates = [
  { id: '1', packageName: '双排开黑 · 3 局', price: 4500 },
  { id: '2', packageName: '夜场畅玩 · 4 小时，一个名字特别长的套餐要换行', price: 13_800 },
];
/**
 * The label also serves as the value, so two zones with the same label could not be told apart
 * once selected.
 */
const zones = ['星海一区', '星海二区', '银环一区'].map((label) => ({ value: label, label }));
/**
 * The type rejects a misspelt tone but does not notice a missing one, so a tone added to OrderTone
 * has to be added here by hand to be shown.
 */
const tones: OrderTone[] = ['pending', 'active', 'confirm', 'review', 'done', 'after', 'closed'];
const steps = [
  { icon: PayIcon, label: '支付' },
  { icon: AcceptIcon, label: '大神接单' },
  { icon: PlayIcon, label: '开始服务' },
];

/**
 * Returns the handler instead of showing the toast at once, so it can be called while rendering.
 */
const tapped = (what: string) => () => showInfoToast(what);
/**
 * Builds an order from nothing but a status and asks for the buyer's guidance on it. The other
 * order fields are therefore whatever readServiceOrder makes of absent input.
 */
const guidanceOf = (status: string) => orderGuidance(readServiceOrder({ status }), 'buyer');

/** The components of the pages for orders and offers. */
export default function Orders() {
  const [serviceType, setServiceType] = useState('COMPANION');
  // Holds the whole game object, not just its id, because the header row needs the object while
  // the picker and the service card take only the id.
  const [game, setGame] = useState(games[0]!);
  const [template, setTemplate] = useState('1');
  // Stays undefined until a zone is tapped, and the price bar derives its ready flag from that.
  const [zone, setZone] = useState<string>();
  // Kept as text so that a half-typed or empty amount can be represented. It feeds the amount
  // field alone; the price bar shows a fixed 4500.
  const [amount, setAmount] = useState('');
  // One flag serves the page actions, the card actions, the price bar and the primary button of
  // the last bar, so starting work in any of them shows the others as busy too.
  const [isBusy, setBusy] = useState(false);
  // Worked out again on each render, so picking another service type recolours the blocks below
  // without any extra state.
  const accent = serviceTypeAccentColor(serviceType);
  // Imitates a request: busy goes on at the tap and off 1500 ms later, with no result to handle.
  const work = () => {
    setBusy(true);
    setTimeout(() => setBusy(false), 1500);
  };
  // The wildcard classes act on direct children: each gets the side margin, and shrink-0 stops the
  // flex column from squeezing blocks that do not fit. A wrapper around several blocks therefore
  // receives the margin once. The status SUBMITTED appears in both action lists, which shows the
  // same guidance in its page form and its card form.
  return (
    <div className="flex flex-col gap-12 pb-24 *:mx-16 *:shrink-0">
      <div className="flex flex-wrap gap-6">
        {tones.map((tone) => (
          <StatusPill key={tone} text={tone} tone={tone} />
        ))}
        <SubmittedChip />
      </div>
      <OrderStepBar titles={['选择服务', '填写需求']} step={0} accent={accent} />
      <ServiceTypeSelector selected={serviceType} onSelected={setServiceType} />
      <GameHeaderRow game={game} accent={accent} onChange={tapped('更换游戏')} />
      <GamePickerGrid games={games} selectedId={game.id} accent={accent} onSelected={setGame} />
      <ChoiceSection
        title="你的区服"
        note="只推送给能接的大神"
        options={zones}
        selectedValue={zone}
        accent={accent}
        onSelected={setZone}
        emptyHint="这款游戏不分区服"
      />
      <div className="flex flex-col gap-8">
        {templates.map((one) => (
          <TemplateOptionRow
            key={one.id}
            template={one}
            selected={one.id === template}
            accent={accent}
            onSelected={() => setTemplate(one.id)}
          />
        ))}
      </div>
      <OrderHintBox text="先选择区服，再选适用的套餐" />
      <ChosenServiceCard
        offer={{ packageName: '双排开黑 · 3 局', serviceSpec: '3 局', price: 4500 }}
        gameId={game.id}
        serviceType={serviceType}
        zoneName="星海一区"
        provider={{ id: '1', nickname: '南枝', avatar: '' }}
        onModify={tapped('修改')}
      />
      <BusyMasterNotice />
      <StepStrip accent={accent} steps={steps} />
      <ServiceNoteSection text="开麦双排打满三局，中途掉线补一局。" />
      <FormSectionCard title="订单金额" note="1 ~ 5000">
        <AmountField value={amount} onChange={setAmount} suffix="24 小时内可支付" />
      </FormSectionCard>
      <HintLine text="资金由平台托管，服务完成确认后才会结算。" />
      {['PENDING_PAYMENT', 'WAITING_ACCEPT', 'SUBMITTED'].map((status) => (
        <OrderPageActions key={status} guidance={guidanceOf(status)} busy={isBusy} onAction={work} />
      ))}
      {['SUBMITTED', 'ACCEPTED'].map((status) => (
        <OrderCardActions
          key={status}
          guidance={guidanceOf(status)}
          busy={isBusy}
          onAction={work}
          onOpen={tapped('详情')}
        />
      ))}
      <PriceActionBar
        label="订单金额"
        amount={4500}
        actionLabel={isBusy ? '处理中…' : '提交订单'}
        accent={accent}
        ready={Boolean(zone)}
        busy={isBusy}
        onAction={work}
      />
      <OrderActionBar
        items={[
          { label: '结束咨询', kind: 'secondary', onTap: tapped('结束') },
          { label: '联系客服', kind: 'primary', weight: 2, busy: isBusy, onTap: work },
        ]}
      />
    </div>
  );
}
