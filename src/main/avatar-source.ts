import { createHash } from 'node:crypto';
import { FAVICON_SERVICE_URL, GRAVATAR_SERVICE_URL } from './service-settings.ts';

export type AvatarKind = 'logo' | 'gravatar';

export interface AvatarSource {
  kind: AvatarKind;
  cacheKey: string;
  /** Null when this build names no service for the kind. */
  upstreamUrl: string | null;
}

export interface AvatarMeta {
  fetchedAt: number;
  /** The service had no usable picture. */
  missing: boolean;
  contentType: string;
}

const HIT_RETENTION_MS = 7 * 24 * 60 * 60 * 1000;
/** A new picture shows within a day, and a domain without one costs one request a day. */
const MISS_RETENTION_MS = 24 * 60 * 60 * 1000;

const DOMAIN_RE = /^(?=.{1,253}$)(?:[a-z0-9](?:[a-z0-9-]{0,61}[a-z0-9])?\.)+[a-z]{2,63}$/;
const EMAIL_RE = /^[^\s@]+@[^\s@]+$/;

const sha256 = (text: string) => createHash('sha256').update(text).digest('hex');

/** What an `avatar:` address asks for; null for one that asks for nothing we know. */
export function resolveAvatarUrl(address: string): AvatarSource | null {
  const url = URL.parse(address);
  let value: string;
  try {
    value = decodeURIComponent(url?.pathname.replace(/^\/+/, '') ?? '')
      .trim()
      .toLowerCase();
  } catch {
    return null;
  }
  if (url?.host === 'logo' && DOMAIN_RE.test(value))
    return source('logo', value, FAVICON_SERVICE_URL, `ip3/${value}.ico`);
  if (url?.host === 'gravatar' && EMAIL_RE.test(value)) {
    // The service learns the digest of the address, never the address.
    return source('gravatar', value, GRAVATAR_SERVICE_URL, `avatar/${sha256(value)}?s=96&d=404`);
  }
  return null;
}

function source(kind: AvatarKind, value: string, service: string, path: string): AvatarSource {
  return {
    kind,
    cacheKey: sha256(`${kind}:${value}`),
    upstreamUrl: service === '' ? null : new URL(path, service).href,
  };
}

export function isFresh({ fetchedAt, missing }: AvatarMeta, now: number): boolean {
  // A clock that was ahead for a while must not keep a picture for good.
  return Math.abs(now - fetchedAt) < (missing ? MISS_RETENTION_MS : HIT_RETENTION_MS);
}
