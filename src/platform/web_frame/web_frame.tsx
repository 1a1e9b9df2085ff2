import { useEffect, useRef } from 'react';
import { isTyping } from '../keyboard';
import type { PageChannel } from './page_channel';

interface WebFrameProps {
  /** The first one. Others are loaded through the channel. */
  address: string;
  /** What screen readers call it. */
  title: string;
  theme: 'light' | 'dark';
  channel: PageChannel;
  /** Something came: a page, or the browser's word that there is none. */
  onLoad: () => void;
}

const RIGHTS = [
  'allow-scripts',
  'allow-same-origin',
  'allow-forms',
  'allow-modals',
  'allow-downloads',
  'allow-popups', // also for "tel:" and the schemes of other apps
  'allow-popups-to-escape-sandbox',
].join(' ');

/** Shows a foreign web page without letting it reach the app or any device. */
export function WebFrame({ address, title, theme, channel, onLoad }: WebFrameProps) {
  const first = useRef(address);
  const frame = useRef<HTMLIFrameElement>(null);

  // A page can take the keyboard from a field that is drawn over it, and with it a password. Undrawn, it cannot.
  useEffect(() => {
    const giveWay = () => {
      if (frame.current) frame.current.style.display = isTyping() ? 'none' : '';
    };
    const later = () => setTimeout(giveWay);
    document.addEventListener('focusin', giveWay);
    document.addEventListener('focusout', later);
    return () => {
      document.removeEventListener('focusin', giveWay);
      document.removeEventListener('focusout', later);
    };
  }, []);

  return (
    <iframe
      ref={(element) => {
        frame.current = element;
        channel.attach(element);
      }}
      src={first.current}
      title={title}
      onLoad={onLoad}
      sandbox={RIGHTS}
      allow="autoplay; picture-in-picture 'none'"
      // Pages follow this scheme. Those that know only the light one count on white paper.
      style={{ colorScheme: theme }}
      className="block size-full border-0 bg-white dark:bg-page-background"
    />
  );
}
