import { type MediaRequest, mediaCache } from '@/core/storage/media_cache';
import { NetworkImageView } from '@/ui_kit/media/network_image_view';
import type { GalleryItem } from '@/ui_kit/viewers';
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
  fit?: 'contain';
}

export const ProofPicture = ({ order, proof, ...look }: ProofPictureProps) => (
  <NetworkImageView {...requestOf(order, proof)} {...look} />
);

/** A proof, to be shown large and saved. */
export const proofItem = (order: ServiceOrder, proof: OrderProof, title: string): GalleryItem => ({
  title,
  buildContent: () => <ProofPicture order={order} proof={proof} fit="contain" className="size-full" />,
  fetchFile: () => mediaCache.fetchCachedMedia(requestOf(order, proof)),
});
