/*
 * Brings usage events within fixed limits and sends them to the configured address. An event
 * passes the opt-out first, then the sanitizing, whose warnings go to the log, and last the
 * sending, which nobody awaits. Callers get no result and no error: a failed request shows up only
 * in the debug log. The typed entry point and the unchecked one share this same path.
 */
import type { UsageEvent } from '../shared/usage-events.ts';
import { request } from './internet/request.ts';
import { log } from './logger.ts';
import { persistence } from './persistence/index.ts';
import { ANALYTICS_APP_KEY, ANALYTICS_URL } from './service-settings.ts';

const MAX_NAME = 60;
const MAX_PROPS = 20;
const MAX_KEY = 40;
const MAX_TEXT = 180;

interface SanitizedEvent {
  name: string;
  props?: Record<string, string | number>;
  warnings: string[];
}

/**
 * The three dots count towards the limit: with a maximum of 60, a text of 61 characters becomes 57
 * characters and the dots.
 */
const truncate = (text: string, max: number) => (text.length <= max ? text : `${text.slice(0, max - 3)}...`);

/** Brings an event within the limits of the analytics service, which would refuse it whole. */
export function sanitizeEvent(name: string, props?: Record<string, unknown> | null): SanitizedEvent {
  const warnings: string[] = [];
  const trimmed = name.trim();
  if (trimmed === '') warnings.push('event name is empty');
  if (trimmed.length > MAX_NAME)
    warnings.push(`event name "${trimmed}" is ${trimmed.length} chars (max ${MAX_NAME}) - truncated`);

  const kept = new Map<string, string | number>();
  for (const [key, value] of Object.entries(props ?? {})) {
    // Skipped before the limit is looked at, so empty values neither take a place nor cause a
    // warning.
    if (value === null || value === undefined) continue;
    // Counts what was kept, not what was seen: properties dropped for their key or value leave
    // their place to later ones. Once 20 are kept, this branch takes every further value, even one
    // with a key that is too long.
    if (kept.size === MAX_PROPS) {
      warnings.push(`more than ${MAX_PROPS} properties - dropped "${key}"`);
    } else if (key.length > MAX_KEY) {
      warnings.push(`property key "${key}" is ${key.length} chars (max ${MAX_KEY}) - dropped`);
    } else if (typeof value !== 'number') {
      // Whatever is no number is sent as text: true becomes "true", and a plain object would
      // become "[object Object]".
      const text = String(value);
      if (text.length > MAX_TEXT)
        warnings.push(`property "${key}" is ${text.length} chars (max ${MAX_TEXT}) - truncated`);
      kept.set(key, truncate(text, MAX_TEXT));
    } else if (Number.isFinite(value)) {
      kept.set(key, value);
    } else {
      warnings.push(`property "${key}" is not a finite number - dropped`);
    }
  }
  // A blank name is an empty string here, which is falsy and gives way to the placeholder. Without
  // kept properties the spread of false adds nothing, so the event has no props field at all.
  return {
    name: truncate(trimmed, MAX_NAME) || 'Unnamed Event',
    ...(kept.size > 0 && { props: Object.fromEntries(kept) }),
    warnings,
  };
}

async function send(event: Omit<SanitizedEvent, 'warnings'>): Promise<void> {
  // The caller drops the promise, so an error that got out of here would be an unhandled
  // rejection.
  try {
    const body = { appKey: ANALYTICS_APP_KEY, time: new Date().toISOString(), ...event };
    const { ok, status } = await request(ANALYTICS_URL, { body });
    if (!ok) log.debug(`[analytics] ${event.name} was answered with ${status}`);
  } catch (error) {
    log.debug(`[analytics] ${event.name} was not sent:`, error);
  }
}

/** For events whose names and properties nobody has checked, as the page sends them. */
export function trackUnchecked(name: string, props?: Record<string, unknown>): void {
  // Asked at each call, so a change of the setting counts from the next event on, and nothing of
  // an unwanted event reaches the log.
  if (persistence.getAnalyticsDisabled()) return;
  const { warnings, ...event } = sanitizeEvent(name, props);
  for (const warning of warnings) log.warn(`[analytics] ${warning}`);
  if (ANALYTICS_URL && ANALYTICS_APP_KEY) void send(event);
}

/** Counts the use of a function, unless the user doesn't want that. Nobody waits for it. */
export const track = (...[name, props]: UsageEvent): void => trackUnchecked(name, props);
