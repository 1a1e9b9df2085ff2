import { observer } from 'mobx-react-lite';
import StarIcon from '~icons/ic/round-star';
import StarOutlineIcon from '~icons/ic/round-star-outline';
import { Tappable } from '../basics/tappable';
import { DraftNotice } from '../inputs/draft_notice';
import type { FormDraft } from '../inputs/form_draft';
import { TextArea } from '../inputs/text_area';
import { type PageView, page, push } from '../navigation';
import { DialogActions } from '../overlays/dialog_button';
import { DialogFrame } from '../overlays/dialog_frame';

interface ServiceRating {
  /** 1 to 5 stars. */
  rating: number;
  comment: string;
}

function StarPicker({ rating, onChange }: { rating: number; onChange: (rating: number) => void }) {
  return (
    <div className="mb-8 flex justify-center">
      {[1, 2, 3, 4, 5].map((star) => {
        const Star = star <= rating ? StarIcon : StarOutlineIcon;
        return (
          <Tappable
            key={star}
            label={`${star} 星`}
            aria-pressed={star === rating}
            className={`flex size-48 items-center justify-center ${star <= rating ? 'text-[#f5a623]' : 'text-tertiary'}`}
            onTap={() => onChange(star)}
          >
            <Star className="size-32" />
          </Tappable>
        );
      })}
    </div>
  );
}

interface RatingParams {
  draft: FormDraft<ServiceRating>;
}

const ServiceRatingDialog: PageView<RatingParams, ServiceRating> = observer(({ draft, close }) => {
  const { rating, comment } = draft.values;
  return (
    <DialogFrame title="评价服务">
      <DraftNotice draft={draft} className="mb-8" />
      <StarPicker rating={rating} onChange={(stars) => draft.change({ rating: stars })} />
      <TextArea
        value={comment}
        onChange={(text) => draft.change({ comment: text })}
        placeholder="写下本次服务体验"
        aria-label="写下本次服务体验"
        minLines={2}
        maxLines={4}
        maxLength={1000}
        className="mb-14 focus-within:border-accent"
      />
      <DialogActions
        confirmLabel="提交评价"
        onConfirm={() => close({ rating, comment: comment.trim() })}
        onCancel={() => close()}
      />
    </DialogFrame>
  );
});

const serviceRatingDialog = page(() => ServiceRatingDialog, 'dialog');

export const noRating: ServiceRating = { rating: 5, comment: '' };

/** Asks a buyer to rate a finished service. The caller submits the rating and clears the draft. */
export const askServiceRating = (draft: FormDraft<ServiceRating>) => push(serviceRatingDialog, { draft });
