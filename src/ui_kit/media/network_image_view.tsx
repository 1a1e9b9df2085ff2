import { observer } from 'mobx-react-lite';
import {
  type CSSProperties,
  type ReactNode,
  useEffect,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import type { MediaRequest } from '@/core/storage/media_cache';
import { PictureSource } from './picture_source';

interface NetworkImageProps extends Omit<MediaRequest, 'url'> {
  url: string | undefined;
  /** Stands there until the picture is drawn, and for good when there is none. */
  placeholder?: ReactNode;
  /** Takes the placeholder's place once no more attempts are made, for one that tells of waiting. */
  fallback?: ReactNode;
  fit?: 'cover' | 'contain';
  /** Size and corners of the box that the picture fills. */
  className?: string;
  style?: CSSProperties;
  /** For pictures that say something of their own. */
  alt?: string;
}

/**
 * A key alone would show the old picture for days after it was replaced, so the address goes into it. The
 * query stays out: signed addresses change it all the time.
 */
const fullKey = (cacheKey: string | undefined, url: string) =>
  cacheKey && `${cacheKey}:${url.replace(/[?#].*/, '')}`;

/** The browser still has these pictures, so they need no placeholder and no second drawing. */
const drawnBefore = new Set<string>();

const Picture = observer(
  ({
    url = '',
    namespace,
    cacheKey,
    scope,
    accountId,
    placeholder,
    fallback = placeholder,
    fit,
    className,
    style,
    alt,
  }: NetworkImageProps) => {
    const image = useRef<HTMLImageElement>(null);
    const last = useRef<string>(undefined);
    const source = useMemo(
      () => new PictureSource({ url, namespace, cacheKey: fullKey(cacheKey, url), scope, accountId }),
      [url, namespace, cacheKey, scope, accountId],
    );
    // The old picture stays until the new one is there.
    const address = source.address ?? last.current;
    const [isDrawn, setDrawn] = useState(!!address && drawnBefore.has(address));

    useEffect(() => {
      source.load();
      return source.stop;
    }, [source]);

    // A picture that the browser still holds is drawn in this very frame.
    useLayoutEffect(() => {
      last.current = address;
      if (image.current?.naturalWidth) setDrawn(true);
    }, [address]);

    const cannotBeDrawn = () => {
      last.current = undefined;
      setDrawn(false);
      source.broken();
    };

    return (
      <span className={`relative block shrink-0 overflow-hidden ${className}`} style={style}>
        {!isDrawn && (source.isLost ? fallback : placeholder)}
        {address && (
          <img
            ref={image}
            src={address}
            alt={alt}
            draggable={false}
            decoding="sync"
            onLoad={() => {
              setDrawn(true);
              drawnBefore.add(address);
              source.drawn();
            }}
            onError={cannotBeDrawn}
            className={`absolute inset-0 size-full ${fit === 'contain' ? 'object-contain' : 'object-cover'} ${
              isDrawn ? '' : 'opacity-0'
            }`}
          />
        )}
      </span>
    );
  },
);

/** Every picture that lies at a web address. It is kept on the device, so the next time it is there at once. */
export const NetworkImageView = ({ className = '', alt = '', ...picture }: NetworkImageProps) => (
  <Picture
    key={`${picture.namespace}:${picture.cacheKey ?? picture.url}`}
    className={className}
    alt={alt}
    {...picture}
  />
);
