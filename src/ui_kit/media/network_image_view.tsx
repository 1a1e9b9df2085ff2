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
import { isHuge } from '@/platform/huge_pictures';
import { PictureSource } from './picture_source';

interface NetworkImageProps extends Omit<MediaRequest, 'url'> {
  url: string | undefined;
  /** Shown until the picture is drawn, or permanently if there is none. */
  placeholder?: ReactNode;
  /** Replaces the placeholder when loading has failed. */
  fallback?: ReactNode;
  fit?: 'cover' | 'contain';
  /** Size and corners of the box that the picture fills. */
  className?: string;
  style?: CSSProperties;
  /** For pictures that carry meaning. */
  alt?: string;
}

/**
 * The cache key includes the URL, or a replaced picture would stay cached for days. The query is left out, because it
 * contains a signature that changes.
 */
const fullKey = (cacheKey: string | undefined, url: string) =>
  cacheKey && `${cacheKey}:${url.replace(/[?#].*/, '')}`;

/** URLs that the browser still has in memory. Their pictures are drawn without a placeholder. */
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
    // Shows the old picture until the new one has loaded.
    const address = source.address ?? last.current;
    const [isDrawn, setDrawn] = useState(!!address && drawnBefore.has(address));

    useEffect(() => {
      source.load();
      return source.stop;
    }, [source]);

    // A picture that is still in memory is drawn in this frame.
    useLayoutEffect(() => {
      last.current = address;
      if (image.current?.naturalWidth && !isHuge(image.current)) setDrawn(true);
    }, [address]);

    const handleError = () => {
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
            onLoad={({ currentTarget }) => {
              if (isHuge(currentTarget)) return handleError();
              setDrawn(true);
              drawnBefore.add(address);
              source.drawn();
            }}
            onError={handleError}
            className={`absolute inset-0 size-full ${fit === 'contain' ? 'object-contain' : 'object-cover'} ${
              isDrawn ? '' : 'hidden'
            }`}
          />
        )}
      </span>
    );
  },
);

/** A picture from a web address, cached on the device. */
export const NetworkImageView = ({ className = '', alt = '', ...picture }: NetworkImageProps) => (
  <Picture
    key={`${picture.namespace}:${picture.cacheKey ?? picture.url}`}
    className={className}
    alt={alt}
    {...picture}
  />
);
