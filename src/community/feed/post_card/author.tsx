import { socialRelations } from '@/chat/service/social/social_relations';

/** The name that the user has given somebody, or else his own. */
export const resolveDisplayName = (userId: string, name: string) =>
  socialRelations.remarks.get(userId.trim()) ?? name;

/** The platform recommends this moment. */
export const FeaturedTag = () => (
  <span
    data-testid="community-featured-tag"
    className="shrink-0 rounded-4 border-[0.6px] border-accent/45 bg-accent-tint px-5 py-[1.5px] text-[0.65625rem] leading-[1.2] font-extrabold text-accent"
  >
    精选
  </span>
);
