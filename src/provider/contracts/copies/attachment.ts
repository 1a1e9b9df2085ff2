import { activeAccountId } from '@/core/storage/cache_store';
import { mediaCache } from '@/core/storage/media_cache';
import { type FileKind, fileKindOfName } from '@/ui_kit/files/file_kinds';
import { openFilePreview } from '@/ui_kit/files/file_open_sheet';
import { openImageViewer } from '@/ui_kit/viewers';

/** An uploaded copy of a contract. */
export interface Attachment {
  /** "" if only the address is known. */
  name: string;
  url: string;
}

/** For copies of which only the address is known. */
export const attachmentAt = (url: string): Attachment => ({ name: '', url });

export function attachmentTitle({ name, url }: Attachment): string {
  const ownName = name.trim();
  if (ownName && !ownName.startsWith('http')) return ownName;
  const path = URL.parse(url)?.pathname ?? url;
  const last = path.split('/').findLast(Boolean) ?? '';
  try {
    return decodeURIComponent(last) || '附件';
  } catch {
    return last;
  }
}

/** Uses the address if the name has no extension. */
export function attachmentKind(attachment: Attachment): FileKind {
  const kind = fileKindOfName(attachmentTitle(attachment));
  return kind === 'other' ? fileKindOfName(attachment.url) : kind;
}

/** Contracts are cached per account and removed with it. */
export const attachmentRequest = (url: string) =>
  ({ url, namespace: 'contract_copy', scope: activeAccountId() ? 'account' : 'global' }) as const;

export async function openAttachment(attachment: Attachment): Promise<void> {
  const { url } = attachment;
  if (!url) return;
  const request = attachmentRequest(url);
  if (attachmentKind(attachment) === 'image') {
    await openImageViewer({ title: '图片', load: () => mediaCache.fetchCachedMedia(request) });
    return;
  }
  await openFilePreview({
    fileName: attachmentTitle(attachment),
    download: (onProgress) => mediaCache.fetchCachedMedia(request, { onProgress }),
  });
}
