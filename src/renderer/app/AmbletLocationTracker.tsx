/*
 * Remembers the last address outside the organization pages in a module variable, which outlives
 * the component.
 */
import { useLocation } from '@tanstack/react-router';
import { useEffect } from 'react';
import { isOrganizationPath } from '../features/organizations/paths.ts';

let lastLocation = '/';

/** Where the user was before the organizations were opened. */
export function lastAmbletLocation(): string {
  return lastLocation;
}

export function AmbletLocationTracker() {
  const { pathname, href } = useLocation();
  useEffect(() => {
    // The path decides; the full address with its search is kept.
    if (!isOrganizationPath(pathname)) lastLocation = href;
  }, [pathname, href]);
  return null;
}
