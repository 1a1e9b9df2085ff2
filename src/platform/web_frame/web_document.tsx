import { type SyntheticEvent, useRef } from 'react';

interface WebDocumentProps {
  html: string;
  /** What screen readers call it. */
  title: string;
  /** The reader tapped a link to a web page. The document itself goes nowhere. */
  onOpenLink: (address: string) => void;
  onLoaded: () => void;
}

/**
 * Shows foreign HTML apart from the app's own document and without running its scripts. The frame may be
 * looked into, which is how its links are caught, but nothing in it can look out.
 */
export function WebDocument({ html, title, onOpenLink, onLoaded }: WebDocumentProps) {
  const openLink = useRef(onOpenLink);
  openLink.current = onOpenLink;

  const loaded = ({ currentTarget: frame }: SyntheticEvent<HTMLIFrameElement>) => {
    frame.contentDocument?.addEventListener('click', (event) => followLink(event, openLink.current));
    onLoaded();
  };
  return (
    <iframe
      // A frame that loads something else would add to the browser's history; a new one does not.
      key={html}
      title={title}
      srcDoc={html}
      sandbox="allow-same-origin"
      onLoad={loaded}
      // With the dark scheme of the app the browser would paint the frame white.
      className="block size-full border-0 [color-scheme:light]"
    />
  );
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
  if (address && /^https?:$/.test(address.protocol)) open(address.href);
}
