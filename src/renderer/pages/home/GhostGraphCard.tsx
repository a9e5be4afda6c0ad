import { useTranslation } from 'react-i18next';
import { ResolveAnimation } from './ResolveAnimation.tsx';

/** Keeps the place of the identity graph. */
export function GhostGraphCard({ title, sub }: { title: string; sub: string }) {
  const { t } = useTranslation();
  return (
    <div className="vr-home-graph">
      <header>
        <span className="vr-overline vr-cut">{t('home.ghostGraph.resolvingIdentities')}</span>
      </header>
      <ResolveAnimation />
      <div className="vr-home-ghost-caption" role="status">
        <b>{title}</b>
        <p>{sub}</p>
      </div>
    </div>
  );
}
