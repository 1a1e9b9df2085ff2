import { Tappable } from '@/ui_kit/basics/tappable';
import PrivacyIcon from '~icons/ic/outline-privacy-tip';

/** A part of the card's text. One with a document key is a link. */
export type GuideSpan = string | { text: string; documentKey: string; title: string };

interface PrivacyGuideCardProps {
  title: string;
  spans: readonly GuideSpan[];
  primaryLabel: string;
  secondaryLabel?: string;
  busy: boolean;
  onPrimary: () => void;
  onSecondary: () => void;
  onLinkTap: (link: Exclude<GuideSpan, string>) => void;
}

const GUIDE_BUTTON = 'min-h-46 flex-1 rounded-[13px] text-14 disabled:opacity-60';

export const PrivacyGuideCard = ({
  title,
  spans,
  primaryLabel,
  secondaryLabel,
  busy,
  onPrimary,
  onSecondary,
  onLinkTap,
}: PrivacyGuideCardProps) => (
  <section className="flex max-h-full w-full max-w-380 flex-col rounded-22 bg-surface p-22 shadow-dialog">
    <div className="flex size-44 shrink-0 items-center justify-center rounded-full bg-accent-tint text-accent">
      <PrivacyIcon className="text-22" />
    </div>
    <h1 className="mt-14 text-[1.125rem] font-black">{title}</h1>
    <p className="mt-12 min-h-0 scroll-y text-[0.84375rem] leading-[1.65] whitespace-pre-line text-secondary">
      {spans.map((span) =>
        typeof span === 'string' ? (
          span
        ) : (
          <Tappable
            key={span.documentKey}
            className="inline leading-[1.4] font-extrabold text-accent"
            onTap={() => onLinkTap(span)}
          >
            {span.text}
          </Tappable>
        ),
      )}
    </p>
    <div className="mt-20 flex shrink-0 gap-12">
      {secondaryLabel && (
        <Tappable
          className={`${GUIDE_BUTTON} bg-accent-tint font-bold text-secondary`}
          disabled={busy}
          onTap={onSecondary}
        >
          {secondaryLabel}
        </Tappable>
      )}
      <Tappable
        className={`${GUIDE_BUTTON} bg-brand-gradient font-extrabold text-white`}
        disabled={busy}
        onTap={onPrimary}
      >
        {primaryLabel}
      </Tappable>
    </div>
  </section>
);
