/*
 * Shows chips, tabs, badges and payment options, wired to a few pieces of state that several
 * controls share on purpose. A choice made in one control is reflected at once in the others bound
 * to the same value, including controls whose own options don't contain it. The option lists are
 * built once at module level; the component holds just the current choices and passes the setters
 * down as handlers.
 */
import { useState } from 'react';
import { ServiceTagRow, ServiceTypeIcon } from '@/games/service_marks';
import { Tappable } from '@/ui_kit/basics/tappable';
import { OfficialBadge, PresenceChip } from '@/ui_kit/chips/account_marks';
import { CountBadge, OnlineDot } from '@/ui_kit/chips/badges';
import { ChipSelector } from '@/ui_kit/chips/chip_selector';
import { CountTabBar } from '@/ui_kit/chips/count_tab_bar';
import { OptionChipGroup, RegionFilterBar, TagWrap } from '@/ui_kit/chips/filter_chips';
import { PaymentMethodOption } from '@/ui_kit/chips/payment_method';
import { PrettyIdBadge } from '@/ui_kit/chips/pretty_id_badge';
import { PillTab, SegmentedTabs } from '@/ui_kit/chips/segmented_tabs';
import RankIcon from '~icons/ic/round-leaderboard';
import StarIcon from '~icons/ic/round-star';

/**
 * The value is the position in the list, so 全部 is 0 and 更多 is 5. Reordering the names changes what
 * the initial choice of 0 points at.
 */
const games = ['全部', '星陨纪元', '雪原求生', '王城对决', '一个名字特别长的游戏', '更多'].map(
  (label, value) => ({
    value,
    label,
  }),
);
/**
 * The counts cover zero, a single digit and three digits, since the width of a tab depends on
 * them.
 */
const states = [
  { value: 'unpaid', label: '待支付', count: 1 },
  { value: 'running', label: '进行中', count: 2 },
  { value: 'review', label: '待评价', count: 0 },
  { value: 'done', label: '已完成', count: 128 },
  { value: 'closed', label: '已关闭', count: 0 },
];
/**
 * The label doubles as the value, so labels must stay distinct, and the initial set in served has
 * to spell 微信一区 exactly as it is here.
 */
const regions = ['微信一区', '微信二区', 'QQ 一区', '国际服', '体验服'].map((label) => ({
  value: label,
  label,
}));

export default function Chips() {
  // Drives both the normal and the compact selector, so they can be compared with the same choice.
  const [game, setGame] = useState(0);
  const [state, setState] = useState('running');
  // Starts undefined, which means no region is chosen. The filter bar offers five regions but the
  // second chip group just the first two: choosing 国际服 in the bar leaves that group with a value
  // it doesn't offer.
  const [region, setRegion] = useState<string>();
  // The read-only type means a change has to arrive as a new set. React compares by identity and
  // would skip the render if the same set came back modified.
  const [served, setServed] = useState<ReadonlySet<string>>(new Set(['微信一区']));
  // Shared by two segmented bars and a pair of pills, with 'all' as the one value that both bars
  // know. Choosing 密友 in the first bar leaves the second without a match and selects the 群聊 pill,
  // because that pill stands for whatever isn't 'all'. The pill itself sets 'groups', which
  // neither bar contains.
  const [view, setView] = useState('all');
  const [channel, setChannel] = useState('alipay');
  // Each tap on the badge adds 45, so the count runs 9, 54, 99, 144 and passes through one, two
  // and three digits, with 99 on the way.
  const [count, setCount] = useState(9);
  // Several inputs are deliberately awkward: a tag that is a single space, service types in mixed
  // case, an empty number without pretty status, and a payment code with no entry in the name
  // table. The lookup gives undefined for 'unionpay', and the ?? turns that into the overlong
  // name, which tests the layout of the row.
  return (
    <div className="flex flex-col gap-16 py-16 *:shrink-0">
      <ChipSelector options={games} selected={game} onSelected={setGame} className="px-16" />
      <ChipSelector compact options={games} selected={game} onSelected={setGame} className="px-16" />
      <CountTabBar tabs={states} selected={state} onSelected={setState} />
      <RegionFilterBar regions={regions} selectedRegion={region} onSelected={setRegion} className="px-16" />
      <div className="flex flex-col gap-16 px-16">
        <OptionChipGroup multiSelect options={regions} selectedValues={served} onChanged={setServed} />
        <OptionChipGroup
          options={regions.slice(0, 2)}
          selectedValue={region}
          onSelected={setRegion}
          selectedColor="#FF6B35"
        />
        <TagWrap tags={['声音好听', ' ', '不压力', '夜猫子']} />
        <SegmentedTabs
          items={['全部', '置顶', '群聊', '密友'].map((label) => ({
            value: label === '全部' ? 'all' : label,
            label,
          }))}
          selectedValue={view}
          onSelected={setView}
        />
        <SegmentedTabs
          items={[
            { value: 'all', label: '接单榜', icon: RankIcon },
            { value: 'rating', label: '评分榜', icon: StarIcon },
          ]}
          selectedValue={view}
          onSelected={setView}
        />
        <div className="flex rounded-full border bg-page-background p-3">
          <PillTab label="单聊" selected={view === 'all'} onTap={() => setView('all')} />
          <PillTab label="群聊" selected={view !== 'all'} onTap={() => setView('groups')} />
        </div>
        <div className="flex items-center gap-12">
          <Tappable onTap={() => setCount(count + 45)} label="更多未读">
            <CountBadge count={count} />
          </Tappable>
          <CountBadge count={3} muted />
          <OnlineDot />
          <ServiceTagRow showMark showGroupTag serviceTypes={['companion', 'COACHING', 'OTHER']} />
          <ServiceTypeIcon serviceType="companion" size={40} />
          <span className="rounded-12 bg-brand-gradient p-6">
            <ServiceTypeIcon serviceType="COACHING" size={30} ringed />
          </span>
        </div>
        <div className="flex flex-wrap items-center gap-12">
          <OfficialBadge label="官方" iconSize={11} textSize={10} />
          <OfficialBadge iconSize={15} />
          <OfficialBadge label="官方账号" iconSize={16} textSize={12} />
          {['iPad在线', 'iPhone在线', '安卓在线', '鸿蒙在线', 'PC在线', '在线', '离线'].map((status) => (
            <PresenceChip key={status} status={status} />
          ))}
        </div>
        <div className="flex flex-wrap items-center gap-20">
          <PrettyIdBadge prettyId="820417" isPretty={false} />
          <PrettyIdBadge prettyId="88888" isPretty level="S" shine />
          <PrettyIdBadge prettyId="520131" isPretty level="A" size="large" shine />
          <PrettyIdBadge prettyId="66666" isPretty level="B" size="middle" />
          <PrettyIdBadge prettyId="" isPretty={false} effect="hero" />
          <PrettyIdBadge prettyId="88888" isPretty level="S" effect="showcase" size="large" shine />
          <PrettyIdBadge prettyId="520131" isPretty level="A" effect="hero" shine />
          <PrettyIdBadge prettyId="66666" isPretty level="B" effect="showcase" />
        </div>
        <div>
          {['alipay', 'wechat', 'unionpay'].map((code) => (
            <PaymentMethodOption
              key={code}
              code={code}
              name={
                { alipay: '支付宝', wechat: '微信支付' }[code] ?? '一个名字很长很长很长很长很长的支付渠道'
              }
              chosen={code === channel}
              onTap={() => setChannel(code)}
            />
          ))}
        </div>
      </div>
    </div>
  );
}
