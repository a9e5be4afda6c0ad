import type { ReactNode } from 'react';
import './FieldList.css';

export type FieldListEntry = {
  key: string;
  label: string;
  /** Without any text in it the field is left out. */
  value?: string | string[];
  /** Shown whole in place of a value. */
  content?: ReactNode;
  highlighted?: boolean;
};

export type FieldListProps = {
  title?: string;
  /** Stands beside the title. */
  action?: ReactNode;
  /** Stands alone at the end of a card, whose edges its highlighted fields reach. */
  endsCard?: boolean;
  fields: FieldListEntry[];
};

export function FieldList({ title, action, endsCard = false, fields }: FieldListProps) {
  return (
    <section className="vr-field-list" data-ends-card={endsCard || undefined}>
      {title && (
        <header>
          <h3 className="vr-overline">{title}</h3>
          {action}
        </header>
      )}
      <dl>
        {fields.map(({ key, label, value, content, highlighted }) => {
          const text = Array.isArray(value) ? value.join(', ') : value;
          if (text === '') return null;
          return (
            <div key={key} data-highlighted={highlighted || undefined}>
              <dt>{label}</dt>
              {text === undefined ? (
                <dd>{content}</dd>
              ) : (
                <dd className="vr-cut" title={text}>
                  {text}
                </dd>
              )}
            </div>
          );
        })}
      </dl>
    </section>
  );
}
