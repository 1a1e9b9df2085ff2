import { Tappable } from '@/ui_kit/basics/tappable';
import CheckIcon from '~icons/ic/round-check-circle';
import CardIcon from '~icons/ic/round-credit-card';

interface PayoutAccountTileProps {
  title: string;
  text: string;
  selected: boolean;
  /** Missing if there is only one account. */
  onTap?: () => void;
}

export function PayoutAccountTile({ title, text, selected, onTap }: PayoutAccountTileProps) {
  const look = `flex w-full items-center gap-12 rounded-14 border p-14 text-start ${
    selected ? 'border-accent bg-accent-tint' : 'bg-page-background'
  }`;
  const content = (
    <>
      <CardIcon className="size-22 shrink-0 text-accent" />
      <span className="min-w-0 flex-1">
        <span className="block truncate text-14 font-bold">{title}</span>
        <span className="mt-2 block text-12 text-secondary">{text}</span>
      </span>
      {selected && <CheckIcon className="size-20 shrink-0 text-accent" />}
    </>
  );
  if (!onTap) return <div className={look}>{content}</div>;
  return (
    <Tappable aria-pressed={selected} onTap={onTap} press="shrink" className={look}>
      {content}
    </Tappable>
  );
}
