/*
 * Lists the records of a connection in path order, with the linking rules between one card and the
 * next. The fields that neighbours share are worked out once for the whole path, and each card
 * gets its own record's set of field ids to mark them.
 */
import { Fragment, type ReactNode, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { type Record as EntityRecord, getDisplayFieldValue } from '../../../../shared/record-fields.ts';
import { getAttributeFields, type SchemaConfig } from '../../../../shared/use-cases.ts';
import { CompareSlot } from '../../../components/CompareSlot.tsx';
import { RecordHeader, recordTitle } from '../../../components/record-header/RecordHeader.tsx';
import { RuleList } from '../../../components/rule-list/RuleList.tsx';
import { useUsecaseText } from '../../../lib/usecase-text.ts';
import type { useRuleEntries } from '../records/use-rule-entries.ts';
import type { MatchConnection } from './match-path.ts';
import { sharedFields } from './shared-values.ts';

/** The records on the way from one to the other, with the rules between them and the values that they share. */
export function ConnectionTrace({
  connection: { path, hops },
  records,
  config,
  rules: { entriesOf },
}: {
  connection: MatchConnection;
  records: ReadonlyMap<string, EntityRecord>;
  config: SchemaConfig;
  rules: ReturnType<typeof useRuleEntries>;
}) {
  const { t } = useTranslation();
  const shared = useMemo(() => sharedFields(hops, records, config), [hops, records, config]);
  // The path runs from slot A to slot B, so a path of three gets A, a dot and B.
  const badgeOf = (at: number) => {
    if (at === 0) return <CompareSlot side="A" size="small" />;
    if (at === path.length - 1) return <CompareSlot side="B" size="small" />;
    return <span className="vr-trace-dot" />;
  };
  // There is one hop fewer than records: hops[at] leads from path[at] to the next one, and the
  // last card has none after it. A shortest path visits no record twice, so the ids can serve as
  // keys.
  return (
    <div className="vr-connection-trace">
      {path.map((id, at) => (
        <Fragment key={id}>
          <TraceCard id={id} badge={badgeOf(at)} record={records.get(id)} shared={shared.get(id)} config={config} />
          {hops[at] && (
            <div className="vr-trace-hop">
              <RuleList
                label={t('exploration.matchExplainer.linkedByRules', { count: hops[at].rules.length })}
                rules={entriesOf(hops[at].rules)}
                truncate
              />
            </div>
          )}
        </Fragment>
      ))}
    </div>
  );
}

function TraceCard({
  id,
  badge,
  record,
  shared,
  config,
}: {
  id: string;
  badge: ReactNode;
  record: EntityRecord | undefined;
  shared: ReadonlySet<string> | undefined;
  config: SchemaConfig;
}) {
  const { fieldLabel } = useUsecaseText(config.id);
  // Ids that only the edges know have no record and get a header with nothing but the id. The hook
  // has to stay above this return, as React needs the same hooks in each render.
  if (!record) return <RecordHeader lead={badge} id={id} />;
  // Fields without a value are dropped, so cards of one path may list different fields.
  const fields = getAttributeFields(config)
    .map((field) => ({ field, value: getDisplayFieldValue(record, config, field.id) }))
    .filter(({ value }) => value !== '');
  // React leaves out an attribute that is undefined but writes false as text, and
  // data-shared="false" would still match a selector for the attribute.
  return (
    <article className="vr-trace-card">
      <RecordHeader lead={badge} title={recordTitle(record, config)} id={id} />
      <dl>
        {fields.map(({ field, value }) => (
          <div key={field.id} data-shared={shared?.has(field.id) || undefined}>
            <dt className="vr-cut">{fieldLabel(field)}</dt>
            <dd className="vr-cut" title={value}>
              {value}
            </dd>
          </div>
        ))}
      </dl>
    </article>
  );
}
