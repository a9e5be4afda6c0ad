/*
 * Draws the brand button and tagline; a click dispatches a window event under the exported name,
 * so listeners need no tie to this component.
 */
import { useTranslation } from 'react-i18next';
import { BrandMark } from '../BrandMark.tsx';

export const EASTER_EGG_EVENT = 'vr:easter-egg';

export function LogoBlock() {
  const { t } = useTranslation();
  return (
    <div className="vr-logo">
      <button type="button" onClick={() => window.dispatchEvent(new CustomEvent(EASTER_EGG_EVENT))}>
        <BrandMark />
        Vandrel Amblet
      </button>
      <span>{t('nav.brand.tagline')}</span>
    </div>
  );
}
