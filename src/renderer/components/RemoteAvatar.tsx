import { type ReactNode, useState } from 'react';
import { classNames } from '../lib/class-names.ts';
import './RemoteAvatar.css';

/** Of what stands in for a picture: the user's own, anybody's, or that of somebody who is only invited. */
export type AvatarLook = 'brand' | 'neutral' | 'open';

export function avatarLook(look: AvatarLook = 'neutral'): string {
  return `vr-avatar-${look}`;
}

export type RemoteAvatarProps = {
  src: string | null;
  /** Shown until the picture is there, and when there is none; without it nothing is. */
  fallback?: ReactNode;
  className?: string;
  fallbackClassName?: string;
};

export function RemoteAvatar({ src, fallback, className, fallbackClassName }: RemoteAvatarProps) {
  const [loaded, setLoaded] = useState<string | null>(null);
  const isShown = src !== null && src === loaded;
  return (
    <span
      aria-hidden="true"
      hidden={!isShown && !fallback}
      className={classNames('vr-avatar', className, !isShown && fallbackClassName)}
    >
      {!isShown && fallback}
      {src && (
        <img
          key={src}
          src={src}
          alt=""
          draggable={false}
          hidden={!isShown}
          onLoad={() => setLoaded(src)}
          onError={() => setLoaded(null)}
        />
      )}
    </span>
  );
}
