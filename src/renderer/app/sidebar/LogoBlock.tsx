/*
 * Shows the brand as a button, with the tagline below. A click only sends an event to the window,
 * so the sidebar needs no tie to whoever listens. The matrix mark replaces the usual one while the
 * matrix is on screen and the egg isn't spent.
 */
import { useTranslation } from 'react-i18next';
import { BrandMark } from '../../components/BrandMark.tsx';
import { EASTER_EGG_EVENT } from '../../features/easter-egg/egg-events.ts';
import { useEggSpent } from '../../features/easter-egg/egg-state.ts';
import { MatrixMark } from '../../features/easter-egg/MatrixMark.tsx';
import { useMatrixOnScreen } from '../../features/easter-egg/matrix-store.ts';

export function LogoBlock() {
  const { t } = useTranslation();
  const isMatrixOnScreen = useMatrixOnScreen();
  const isEggSpent = useEggSpent();
  return (
    <div className="vr-logo">
      <button type="button" onClick={() => window.dispatchEvent(new CustomEvent(EASTER_EGG_EVENT))}>
        {isMatrixOnScreen && !isEggSpent ? <MatrixMark /> : <BrandMark />}
        Vandrel Amblet
      </button>
      <span>{t('nav.brand.tagline')}</span>
    </div>
  );
}
