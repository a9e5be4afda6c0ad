/*
 * Draws buttons that change a view held elsewhere: they only call the functions they are given,
 * and know of the view just whether it is at rest.
 */
import { type LucideIcon, Maximize, Minus, Plus } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { PanZoom } from './use-pan-zoom.ts';
import './ZoomControls.css';

/** Three buttons in a drawing's upper left corner. */
export function ZoomControls({
  zoomIn,
  zoomOut,
  resetView,
  isIdentityView,
}: Pick<PanZoom, 'zoomIn' | 'zoomOut' | 'resetView' | 'isIdentityView'>) {
  const { t } = useTranslation();
  // The name serves as tooltip and as accessible name, since the icon is hidden from screen
  // readers. Only the reset button passes `disabled`: at rest it has nothing to do.
  const button = (Icon: LucideIcon, name: string, onClick: () => void, disabled = false) => (
    <button type="button" title={name} aria-label={name} disabled={disabled} onClick={onClick}>
      <Icon aria-hidden />
    </button>
  );
  return (
    <div className="vr-zoom-controls" data-capture-hide>
      {button(Plus, t('exploration.zoom.zoomIn'), zoomIn)}
      {button(Minus, t('exploration.zoom.zoomOut'), zoomOut)}
      {button(Maximize, t('exploration.zoom.resetView'), resetView, isIdentityView)}
    </div>
  );
}
