import type { ReactNode } from 'react';
import './Notice.css';

/** Something that stands in the way, in the place where it does. */
export function Notice({ title, children }: { title?: string; children: ReactNode }) {
  return (
    <div role="status" className="vr-notice">
      {title && <b>{title} </b>}
      {children}
    </div>
  );
}
