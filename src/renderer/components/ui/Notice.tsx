import type { ReactNode, Ref } from 'react';
import './Notice.css';

export interface NoticeProps {
  ref?: Ref<HTMLDivElement>;
  title?: string;
  /** What is as it should be. */
  isOrdinary?: boolean;
  children: ReactNode;
}

/** Something that stands in the way, in the place where it does. */
export function Notice({ ref, title, isOrdinary, children }: NoticeProps) {
  return (
    <div ref={ref} role="status" className="vr-notice" data-ordinary={isOrdinary || undefined}>
      {title && <b>{title} </b>}
      {children}
    </div>
  );
}
