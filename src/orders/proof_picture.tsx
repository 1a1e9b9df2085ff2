import type { MediaRequest } from '@/core/storage/media_cache';
import { NetworkImageView } from '@/ui_kit/media/network_image_view';
import { pictureItem } from '@/ui_kit/viewers/picture_item';
import { proofCacheKey } from './rules/order_proofs';
import type { OrderProof, ServiceOrder } from './service_order';

const requestOf = (order: ServiceOrder, proof: OrderProof): MediaRequest => ({
  url: proof.url,
  namespace: 'provider_order_proof',
  cacheKey: proofCacheKey(order, proof),
  scope: 'account',
});

interface ProofPictureProps {
  order: ServiceOrder;
  proof: OrderProof;
  className: string;
}

export const ProofPicture = ({ order, proof, ...look }: ProofPictureProps) => (
  <NetworkImageView {...requestOf(order, proof)} {...look} />
);

export const proofItem = (order: ServiceOrder, proof: OrderProof, title: string) =>
  pictureItem(title, requestOf(order, proof));
