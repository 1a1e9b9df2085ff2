import { observer } from 'mobx-react-lite';
import type { Moment } from '@/community/records';
import { ProviderMark } from '@/games/service_marks';
import { socialRelations } from '@/people/social_relations';

/** The user's own remark for the author, or the author's name. */
export const resolveDisplayName = (userId: string, name: string) =>
  socialRelations.remarks.get(userId.trim()) ?? name;

/** Marks a moment that the platform recommends. */
const FeaturedTag = () => (
  <span
    data-testid="community-featured-tag"
    className="shrink-0 rounded-4 border-[0.6px] border-accent/45 bg-accent-tint px-5 py-[1.5px] text-[0.65625rem] leading-[1.2] font-extrabold text-accent"
  >
    精选
  </span>
);

/** The author's name with the badges of the author and the moment. */
export const AuthorName = observer(({ moment, className }: { moment: Moment; className: string }) => (
  <p className="flex items-center gap-6">
    <span className="flex min-w-0 items-center gap-4">
      <span className={`truncate font-extrabold ${className}`}>
        {resolveDisplayName(moment.userId, moment.userName)}
      </span>
      {moment.isFromProvider && <ProviderMark size={13} />}
    </span>
    {moment.isFeatured && <FeaturedTag />}
  </p>
));
