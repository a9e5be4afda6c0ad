import type { ReactNode, Ref } from 'react';
import './Notice.css';

/** Something that stands in the way, in the place where it does. */
export function Notice({ ref, title, children }: { ref?: Ref<HTMLDivElement>; title?: string; children: ReactNode }) {
  return (
    <div ref={ref} role="status" className="vr-notice">
      {title && <b>{title} </b>}
      {children}
    </div>
  );
}
