import type { OrderProof, ServiceOrder } from '../service_order';

const labels: Record<string, string> = {
  LOGIN: '开局截图',
  START: '开黑截图',
  FINISH: '结单截图',
  END: '结束截图',
};

export const proofKindLabel = (kind: string): string => labels[kind.toUpperCase()] ?? '服务凭证';

/** The kinds in a group are equivalent: the service has started, or below, ended. */
const startGroup = ['LOGIN', 'START'];
const finishGroup = ['FINISH', 'END'];

/** The maximum number of screenshots per provider and group. */
export const PROOF_LIMIT = 9;

const companionKinds = ['COMPANION', 'PLAY', 'ACCOMPANY'];
const coachingKinds = ['COACHING', 'BOOST', 'TRAINING'];

/** Distinguishes companion orders from coaching, by the proofs if the kind is unknown. */
export function isCompanionOrder({ orderKind, proofs }: ServiceOrder): boolean {
  if (companionKinds.includes(orderKind)) return true;
  if (coachingKinds.includes(orderKind)) return false;
  return proofs.some(({ kind }) => ['START', 'END'].includes(kind.toUpperCase()));
}

export const startKindOf = (order: ServiceOrder) => (isCompanionOrder(order) ? 'START' : 'LOGIN');
export const finishKindOf = (order: ServiceOrder) => (isCompanionOrder(order) ? 'END' : 'FINISH');

/** The viewer's uploads in the group of this kind. */
export function ownProofs({ proofs }: ServiceOrder, kind: string): OrderProof[] {
  const group = startGroup.includes(kind.toUpperCase()) ? startGroup : finishGroup;
  return proofs.filter((proof) => proof.mine && group.includes(proof.kind.toUpperCase()));
}

export const hasStartProof = (order: ServiceOrder) => ownProofs(order, 'START').length > 0;
export const hasFinishProof = (order: ServiceOrder) => ownProofs(order, 'END').length > 0;

/** The kind that the viewer has to upload next, if any. */
export function missingProofKind(order: ServiceOrder): string | undefined {
  const isInService = order.status === 'IN_SERVICE';
  if (!isInService && order.status !== 'ACCEPTED') return undefined;
  if (!hasStartProof(order)) return startKindOf(order);
  return isInService && !hasFinishProof(order) ? finishKindOf(order) : undefined;
}

export function proofStateText(order: ServiceOrder): string {
  const missing = missingProofKind(order);
  return missing ? `还差「${proofKindLabel(missing)}」` : '凭证已齐';
}

/** The kinds that a provider can upload now, required or not. */
export function uploadableProofKinds(order: ServiceOrder): string[] {
  const isInService = order.status === 'IN_SERVICE';
  const hasRoom = (kind: string) => ownProofs(order, kind).length < PROOF_LIMIT;
  const start = startKindOf(order);
  const finish = finishKindOf(order);
  return [
    ...((isInService || order.status === 'ACCEPTED') && !hasFinishProof(order) && hasRoom(start)
      ? [start]
      : []),
    ...(isInService && hasStartProof(order) && hasRoom(finish) ? [finish] : []),
  ];
}

/** The uploader of a proof. Empty unless several providers serve the order. */
export function proofUploaderLabel({ split }: ServiceOrder, { uploaderUserId, mine }: OrderProof): string {
  if (!split?.slots.length) return '';
  const providers = [split.owner, ...split.slots.map(({ member }) => member)];
  const uploader = providers.find((provider) => provider?.userId === uploaderUserId);
  if (!uploader) return '';
  return mine ? '我' : uploader.nickname;
}

/** Only the path identifies a picture, as the signature changes each time. */
export function proofCacheKey({ id }: ServiceOrder, { kind, url }: OrderProof): string {
  return `${id}:${kind}:${URL.parse(url)?.pathname ?? url}`;
}
