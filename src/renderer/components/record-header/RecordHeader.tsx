/*
 * Lays out the head of a record: a mark, then the title above the id, then an action. What is
 * missing or empty leaves no element behind, except that the box around title and id stays. Both
 * texts are repeated as tooltips, so they can be read whole.
 */
import type { ReactNode } from 'react';
import { EntityLabel } from '../EntityLabel.tsx';
import './RecordHeader.css';

export { summarize as recordTitle } from '../../../shared/record-fields.ts';

export type RecordHeaderProps = {
  title?: string;
  id?: string;
  /** What marks the record, such as its side or its part. */
  lead?: ReactNode;
  action?: ReactNode;
};

export function RecordHeader({ title, id, lead, action }: RecordHeaderProps) {
  return (
    <div className="vr-record-header">
      {lead}
      <div className="vr-record-header-text">
        {title && (
          <div className="vr-record-header-title vr-cut" title={title}>
            <EntityLabel label={title} />
          </div>
        )}
        {id && (
          <div className="vr-record-header-id vr-cut" title={id}>
            {id}
          </div>
        )}
      </div>
      {action && <div className="vr-record-header-action">{action}</div>}
    </div>
  );
}
