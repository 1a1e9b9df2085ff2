/*
 * Shows the three steps before an application as a numbered bar, with finished steps ticked and
 * the current one highlighted.
 */
import DoneIcon from '~icons/ic/round-check-circle';
import type { Stage } from './onboarding_screen';

/**
 * Choosing games and choosing directions are two stages but one step, so the bar does not move
 * between them.
 */
const steps: [label: string, stages: Stage[]][] = [
  ['了解', ['intro']],
  ['协议', ['agreement']],
  ['选主场', ['games', 'directions']],
];

/** The steps before an application can be sent. */
export function OnboardingStepBar({ stage }: { stage: Stage }) {
  // A stage that is in none of the steps gives -1. Each index is then greater, so all steps look
  // like upcoming ones and none is marked as current.
  const current = steps.findIndex(([, stages]) => stages.includes(stage));
  return (
    <ol className="flex gap-4 rounded-16 border bg-surface p-4">
      {steps.map(([label], index) => (
        <li
          key={label}
          aria-current={index === current ? 'step' : undefined}
          className={`flex min-h-38 flex-1 items-center justify-center gap-5 rounded-12 text-13 font-bold transition-[background-color,color,box-shadow] duration-240 ${lookOf(index, current)}`}
        >
          {index < current ? (
            <DoneIcon className="size-15" />
          ) : (
            <span aria-hidden="true" className="text-11 tabular-nums opacity-75">
              0{index + 1}
            </span>
          )}
          {label}
        </li>
      ))}
    </ol>
  );
}

/**
 * Compares positions, so it relies on `steps` being in the order the user goes through them.
 */
function lookOf(index: number, current: number): string {
  if (index > current) return 'text-secondary';
  if (index < current) return 'bg-accent-tint text-accent';
  return 'bg-accent bg-linear-to-r from-brand to-brand-deep text-white shadow-[0_4px_10px] shadow-brand/30';
}
