import { observer } from 'mobx-react-lite';
import { CardCover } from '@/people/card_cover';
import { imageCatalogue, presetPicture } from '@/people/image_catalogue';
import { type OwnProfile, ownPicture, type ProfileGender } from '@/people/own_profile';
import { firstLetter } from '@/ui_kit/media/first_letter';
import { NetworkImageView } from '@/ui_kit/media/network_image_view';
import FemaleIcon from '~icons/ic/round-female';
import MaleIcon from '~icons/ic/round-male';

/** The user's own cover, or a preset chosen by their id, fading into the page. */
export const OwnCover = observer(({ profile }: { profile: OwnProfile | undefined }) => {
  const preset = imageCatalogue.defaultCoverOf(profile?.id || 'current');
  const picture = profile?.pictures.profileCardCover.url
    ? ownPicture(profile, 'profileCardCover')
    : preset && presetPicture('profileCardCover', preset);
  return <CardCover picture={picture} />;
});

const SAMPLE_AVATAR = '/assets/mock/avatars/user.png';

interface OwnAvatarProps {
  /** Undefined shows a placeholder. */
  profile: OwnProfile | undefined;
  /** Overrides the name of the profile, while it is being edited. */
  name?: string;
  size: number;
}

/** The user's avatar with a border. */
export const OwnAvatar = ({ profile, name = profile?.nickname ?? '', size }: OwnAvatarProps) => (
  <span
    className="block shrink-0 overflow-hidden rounded-full border-3 border-surface bg-surface shadow-[0_7px_16px_#00000024] dark:shadow-[0_7px_16px_#00000047]"
    style={{ width: size, height: size }}
  >
    {profile ? (
      <NetworkImageView
        {...ownPicture(profile, 'avatar')}
        placeholder={
          <span
            aria-hidden="true"
            className="flex size-full items-center justify-center bg-accent-tint font-black text-accent"
            style={{ fontSize: size / 3 }}
          >
            {firstLetter(name, '友')}
          </span>
        }
        className="size-full rounded-full"
      />
    ) : (
      <img src={SAMPLE_AVATAR} alt="" className="size-full object-cover" />
    )}
  </span>
);

export const GenderMark = ({ sex }: { sex: ProfileGender | undefined }) => {
  if (sex === 'male') return <MaleIcon aria-label="男" className="size-16 shrink-0 text-info" />;
  if (sex === 'female') return <FemaleIcon aria-label="女" className="size-16 shrink-0 text-companion" />;
  return null;
};
