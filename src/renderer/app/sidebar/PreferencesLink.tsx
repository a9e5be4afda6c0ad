/*
 * Links to the preferences and marks itself as current on paths that begin with '/preferences';
 * the empty activeProps take away the router's own marking.
 */
import { Link, useLocation } from '@tanstack/react-router';
import { Settings } from 'lucide-react';
import { useTranslation } from 'react-i18next';

export function PreferencesLink() {
  const { t } = useTranslation();
  const isActive = useLocation({ select: ({ pathname }) => pathname.startsWith('/preferences') });
  return (
    <Link to="/preferences" className="vr-sidebar-entry" aria-current={isActive ? 'page' : undefined} activeProps={{}}>
      <Settings aria-hidden />
      {t('nav.link.preferences')}
    </Link>
  );
}
