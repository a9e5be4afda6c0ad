import type { ReactNode } from 'react';
import './EditedPart.css';

/** What a save sends. It rests meanwhile: the page is left afterwards, with whatever was changed too late. */
export function EditedPart({ isSaving, children }: { isSaving: boolean; children: ReactNode }) {
  return (
    <div className="vr-edited-part" inert={isSaving}>
      {children}
    </div>
  );
}
