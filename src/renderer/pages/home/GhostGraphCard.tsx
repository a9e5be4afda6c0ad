import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { ResolveAnimation } from './ResolveAnimation.tsx';

/** Keeps the place of the identity graph, and says why there is none. */
export function GhostGraphCard({ children }: { children: ReactNode }) {
  const { t } = useTranslation();
  return (
    <div className="vr-home-graph">
      <header>
        <span className="vr-overline vr-cut">{t('home.ghostGraph.resolvingIdentities')}</span>
      </header>
      <ResolveAnimation />
      <div className="vr-home-ghost-caption" role="status">
        {children}
      </div>
    </div>
  );
}
