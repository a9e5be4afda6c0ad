import { Link } from '@tanstack/react-router';
import { ArrowUpRight } from 'lucide-react';
import { lazy, Suspense, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { type Entity, fieldById } from '../../../shared/record-fields.ts';
import { getAttributeFields, type SchemaConfig } from '../../../shared/use-cases.ts';
import { ViewState } from '../../components/ui/ViewState.tsx';
import { useConnectionSchemaConfig } from '../../lib/active-connection.ts';
import { chooseAutoAttribute, rankEntityAttributes } from '../../lib/attribute-variation.ts';
import { useUsecaseText } from '../../lib/usecase-text.ts';

const IdentityGraph = lazy(async () => ({
  default: (await import('../../features/exploration/IdentityGraph/IdentityGraph.tsx')).IdentityGraph,
}));

export function HomeIdentityGraph({ entity }: { entity: Entity }) {
  const { t } = useTranslation();
  const config = useConnectionSchemaConfig();
  if (!config) return null;
  return (
    <div className="vr-home-graph">
      <header>
        <span className="vr-overline vr-cut">{t('home.identityGraph.overline', { count: entity.records.length })}</span>
        <Link to="/exploration" search={{ id: entity.id }}>
          {t('home.identityGraph.openInExploration')}
          <ArrowUpRight aria-hidden />
        </Link>
      </header>
      <Suspense fallback={<ViewState kind="loading">{t('home.identityGraph.loadingGraph')}</ViewState>}>
        <GroupedGraph entity={entity} config={config} />
      </Suspense>
    </div>
  );
}

/** By source where records name one, else by the field that groups them best. */
function GroupedGraph({ entity, config }: { entity: Entity; config: SchemaConfig }) {
  const { fieldLabel } = useUsecaseText(config.id);
  const grouping = useMemo(() => {
    if (fieldById(config, 'source')) return { groupBy: 'source' };
    const fields = getAttributeFields(config);
    const ids = fields.map(({ id }) => id);
    return {
      groupBy: chooseAutoAttribute([rankEntityAttributes(entity.records, ids, config)], ids),
      groupingOptions: fields.map((field) => ({ id: field.id, label: fieldLabel(field) })),
    };
  }, [config, entity.records, fieldLabel]);
  return <IdentityGraph entity={entity} config={config} {...grouping} />;
}
