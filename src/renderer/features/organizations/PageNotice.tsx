import type { ReactNode } from 'react';
import '../../components/page/PageLayout.css';
import './PageNotice.css';

export interface PageNoticeProps {
  text: string;
  /** The way on: at most one small button. */
  action?: ReactNode;
}

/** Says in place of a page's content why there is none. */
export function NoticeBox({ text, action }: PageNoticeProps) {
  return (
    <div role="status" className="vr-page-notice">
      {text}
      {action}
    </div>
  );
}

/** The same in place of a whole page. */
export function PageNotice(notice: PageNoticeProps) {
  return (
    <div className="vr-page">
      <NoticeBox {...notice} />
    </div>
  );
}
