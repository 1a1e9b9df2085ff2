import { useEffect, useRef } from 'react';
import { isTyping } from '../keyboard';
import type { PageChannel } from './page_channel';

interface WebFrameProps {
  /** The first address. Later ones are loaded through the channel. */
  address: string;
  /** For screen readers. */
  title: string;
  theme: 'light' | 'dark';
  channel: PageChannel;
  /** A page has loaded, or the browser's error page. */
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

/** Shows a foreign web page that has no access to the app or to devices. */
export function WebFrame({ address, title, theme, channel, onLoad }: WebFrameProps) {
  const first = useRef(address);
  const frame = useRef<HTMLIFrameElement>(null);

  // A visible page could steal the focus from a field of the app above it, and read a password. A hidden one cannot.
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
      onLoad={() => channel.hasLoaded() && onLoad()}
      sandbox={RIGHTS}
      allow="autoplay; picture-in-picture 'none'"
      // Pages follow this scheme. Those without a dark theme expect a white background.
      style={{ colorScheme: theme }}
      className="block size-full border-0 bg-white dark:bg-page-background"
    />
  );
}
