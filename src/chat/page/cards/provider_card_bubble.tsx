import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import type { ProviderCard } from '@/chat_service/messages/payloads/share_cards';
import { ServiceTagRow } from '@/games/service_marks';
import { openProviderPage } from '@/people/person_pages';
import { serviceTags } from '@/people/service_tags';
import { Tappable } from '@/ui_kit/basics/tappable';
import { firstLetter } from '@/ui_kit/media/first_letter';
import { NetworkImageView } from '@/ui_kit/media/network_image_view';
import ChevronIcon from '~icons/ic/round-chevron-right';

/** A recommended provider. */
export const ProviderCardBubble = ({ card }: { card: ProviderCard }) => (
  <Tappable
    data-testid="im-provider-card-bubble"
    onTap={() => openProviderPage(card.imUserId, card.userId)}
    className="relative block w-(--card-width) rounded-10 bg-linear-to-br from-brand to-brand-end px-14 py-12 text-start text-white"
  >
    <span className="flex items-center gap-12 pe-16">
      <NetworkImageView
        url={card.avatar}
        namespace="avatar"
        className="size-48 rounded-14 bg-white/20"
        placeholder={
          <span className="flex size-full items-center justify-center text-19 font-extrabold">
            {firstLetter(card.nickname, '神', 2)}
          </span>
        }
      />
      <span className="flex min-w-0 flex-col gap-4">
        <span className="line-clamp-2 text-15 leading-[1.2] font-black wrap-anywhere">{card.nickname}</span>
        <span className="line-clamp-4 text-12 leading-[1.2] font-semibold wrap-anywhere text-white/82">
          {card.bio || card.skillText || 'TA 还没写简介'}
        </span>
      </span>
    </span>
    <ChevronIcon className="absolute end-8 top-[calc(50%-7px)] size-20 -translate-y-1/2 text-white/82" />
    <span className="mt-12 flex min-h-34 items-center gap-8 border-t border-white/20 pt-10 text-12 leading-[1.2] font-extrabold text-white/82">
      大神卡
      {card.imUserId && <OfferedServices imUserId={card.imUserId} />}
    </span>
  </Tappable>
);

const OfferedServices = observer(({ imUserId }: { imUserId: string }) => {
  useEffect(() => void serviceTags.request([imUserId]), [imUserId]);
  const services = serviceTags.servicesOf(imUserId);
  if (!services.length) return null;
  return (
    <span className="flex rounded-6 bg-white/18 px-6 py-3">
      <ServiceTagRow serviceTypes={services} compact />
    </span>
  );
});
