import { useState } from 'react';
import { type GameZone, zoneOptions } from '@/games/game_catalogue';
import { PrimaryActionButton } from '@/ui_kit/basics/action_buttons';
import { OptionChipGroup } from '@/ui_kit/chips/filter_chips';
import { showContentSheet } from '@/ui_kit/overlays/content_sheet';

interface ZoneQuestion {
  title: string;
  zones: readonly GameZone[];
  /** The selected regions. */
  zoneIds: readonly string[];
}

/** Lets a provider choose regions. Returns at least one, or undefined. */
export const openZonePicker = ({ title, zones, zoneIds }: ZoneQuestion) =>
  showContentSheet<Set<string>>({
    title,
    subtitle: '只会收到勾选区服的订单，套餐也只在这些区服展示',
    heightFactor: 0.72,
    scrollable: false,
    body: (close) => <ZoneChoice zones={zones} zoneIds={zoneIds} onDone={close} />,
  });

interface ZoneChoiceProps extends Omit<ZoneQuestion, 'title'> {
  onDone: (chosen: Set<string>) => void;
}

export function ZoneChoice({ zones, zoneIds, onDone }: ZoneChoiceProps) {
  const all = zones.map(({ id }) => id);
  const [chosen, setChosen] = useState(() => new Set(all.filter((id) => zoneIds.includes(id))));
  // If all are selected, "全部" clears them.
  const change = (next: Set<string>) =>
    setChosen(next.size === all.length && chosen.size === all.length ? new Set() : next);
  return (
    <>
      <div className="scroll-y -mx-18 min-h-0 px-18 py-4">
        <OptionChipGroup
          multiSelect
          options={zoneOptions(zones)}
          selectedValues={chosen}
          onChanged={change}
        />
      </div>
      <div className="mt-18 shrink-0">
        <PrimaryActionButton
          label={chosen.size ? `保存（已选 ${chosen.size} 个）` : '至少选择一个区服'}
          onPressed={chosen.size ? () => onDone(chosen) : undefined}
        />
      </div>
    </>
  );
}
