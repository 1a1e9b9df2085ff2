import { Tappable } from '@/ui_kit/basics/tappable';
import { openGallery } from '@/ui_kit/viewers';
import AddPhotoIcon from '~icons/ic/round-add-photo-alternate';
import { FormSectionCard } from '../components/form_sections';
import { ProofPicture, proofItem } from '../proof_picture';
import { orderSideOf } from '../rules/order_guidance';
import {
  missingProofKind,
  ownProofs,
  PROOF_LIMIT,
  proofKindLabel,
  proofStateText,
  proofUploaderLabel,
  uploadableProofKinds,
} from '../rules/order_proofs';
import type { OrderProof, ServiceOrder } from '../service_order';

interface ProofPanelProps {
  order: ServiceOrder;
  busy: boolean;
  onUpload: (kind: string) => void;
}

/** The screenshots of the service. Providers can add their own. */
export function ProofPanel({ order, busy, onUpload }: ProofPanelProps) {
  const { proofs } = order;
  // Invited members cannot upload before they accept.
  const isServing = orderSideOf(order) === 'provider' && order.split?.viewerSlotStatus !== 'INVITED';
  const uploadable = isServing ? uploadableProofKinds(order) : [];
  if (!proofs.length && !uploadable.length) return null;
  const captions = proofs.map((proof) => captionOf(order, proof));
  const show = (place: number) =>
    openGallery(
      proofs.map((proof, index) => proofItem(order, proof, captions[index]!)),
      place,
    );
  return (
    <FormSectionCard
      title="服务凭证"
      note={isServing && missingProofKind(order) ? proofStateText(order) : undefined}
    >
      <div className="flex flex-wrap gap-10">
        {proofs.map((proof, place) => (
          <Tappable key={proof.url} onTap={() => show(place)} className={TILE}>
            <ProofPicture order={order} proof={proof} className="size-96 rounded-12 bg-page-background" />
            <Caption text={captions[place]!} />
          </Tappable>
        ))}
        {uploadable.map((kind) => (
          <ProofUploadTile
            key={kind}
            label={proofKindLabel(kind)}
            count={ownProofs(order, kind).length}
            onTap={busy ? undefined : () => onUpload(kind)}
          />
        ))}
      </div>
    </FormSectionCard>
  );
}

const TILE = 'w-96 text-start';

const captionOf = (order: ServiceOrder, proof: OrderProof) =>
  [proofUploaderLabel(order, proof), proofKindLabel(proof.kind)].filter(Boolean).join(' · ');

const Caption = ({ text }: { text: string }) => (
  <span className="mt-5 line-clamp-2 text-11 text-secondary wrap-anywhere">{text}</span>
);

interface ProofUploadTileProps {
  label: string;
  /** How many of this kind the viewer has uploaded. */
  count: number;
  onTap?: () => void;
}

const ProofUploadTile = ({ label, count, onTap }: ProofUploadTileProps) => (
  <Tappable onTap={onTap} className={`${TILE} ${onTap ? 'text-accent' : 'text-secondary'}`}>
    <span className="flex size-96 flex-col items-center justify-center gap-6 rounded-12 border border-current/40 bg-page-background text-11 font-bold tabular-nums">
      <AddPhotoIcon className="size-24" />
      {count}/{PROOF_LIMIT}
    </span>
    <Caption text={`${count ? '补传' : '上传'}${label}`} />
  </Tappable>
);
