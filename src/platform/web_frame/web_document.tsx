import { useEffect, useRef, useState } from 'react';
import { openExternalUri } from '../links';

interface WebDocumentProps {
  html: string;
  /** For screen readers. */
  title: string;
  /** Called for links to web pages. The document itself never navigates. */
  onOpenLink: (address: string) => void;
  onLoaded: () => void;
}

/**
 * Shows foreign HTML in a frame that runs no scripts. The app can read the frame, to catch taps on its links; the frame
 * cannot read the app.
 */
export function WebDocument({ html, title, onOpenLink, onLoaded }: WebDocumentProps) {
  const frame = useRef<HTMLIFrameElement>(null);
  /** Never replaced: loading another document adds to the browser's history and loses the scroll position. */
  const [firstHtml] = useState(html);
  /** Undefined until the frame has loaded. */
  const shown = useRef<string>(undefined);
  const openLink = useRef(onOpenLink);
  openLink.current = onOpenLink;

  const update = () => {
    const page = frame.current?.contentDocument;
    if (!page || !shown.current || shown.current === html) return;
    renew(page, html);
    shown.current = html;
  };
  useEffect(update, [html]);
  const loaded = () => {
    frame.current?.contentDocument?.addEventListener('click', (event) => followLink(event, openLink.current));
    shown.current = firstHtml;
    update();
    onLoaded();
  };
  return (
    <iframe
      ref={frame}
      title={title}
      srcDoc={firstHtml}
      sandbox="allow-same-origin"
      onLoad={loaded}
      // In the dark scheme browsers would paint the frame white.
      className="block size-full border-0 [color-scheme:light]"
    />
  );
}

/** Replaces the text. Keeps loaded pictures, although their signed addresses change each time. */
function renew(page: Document, html: string) {
  const fresh = new DOMParser().parseFromString(html, 'text/html');
  const pathOf = ({ src }: HTMLImageElement) => src.split('?')[0];
  const loaded = new Map(
    [...page.images]
      .filter(({ naturalWidth }) => naturalWidth)
      .map((picture) => [pathOf(picture), picture.src]),
  );
  for (const picture of fresh.images) picture.src = loaded.get(pathOf(picture)) ?? picture.src;
  page.documentElement.innerHTML = fresh.documentElement.innerHTML;
}

function followLink(event: MouseEvent, open: (address: string) => void) {
  const link = (event.target as Element).closest('a[href], area[href]');
  if (!link) return;
  event.preventDefault();
  const href = link.getAttribute('href') ?? '';
  if (href.startsWith('#')) {
    link.ownerDocument.getElementById(decodeURIComponent(href.slice(1)))?.scrollIntoView();
    return;
  }
  const address = URL.parse(href);
  if (!address) return;
  if (/^https?:$/.test(address.protocol)) open(address.href);
  else if (/^(mailto|tel):$/.test(address.protocol)) openExternalUri(address.href);
}
