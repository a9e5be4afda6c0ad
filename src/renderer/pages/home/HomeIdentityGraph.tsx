/*
 * Shows the graph of one entity under a header that links to its exploration. The drawing is a
 * separate chunk, loaded on demand and kept in a module variable that all users of this module
 * share. Calling `loadDrawing` early, before the component mounts, lets the first render find it
 * there and skip the loading state.
 */
import { Link } from '@tanstack/react-router';
import { ArrowUpRight } from 'lucide-react';
import { useEffect, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { type Entity, fieldById } from '../../../shared/record-fields.ts';
import { getAttributeFields, type SchemaConfig } from '../../../shared/use-cases.ts';
import { ViewState } from '../../components/ui/ViewState.tsx';
import { useConnectionSchemaConfig } from '../../connection/active-connection.ts';
import { chooseAutoAttribute, rankEntityAttributes } from '../../lib/attribute-variation.ts';
import { useUsecaseText } from '../../lib/usecase-text.ts';
import { useCountText } from '../../providers/use-count-text.ts';

type Drawing = typeof import('../../features/diagrams/Overview/IdentityGraph.tsx');
let drawing: Drawing | undefined;

/** Called as soon as there is an entity to fetch, so that its drawing is there before it. */
export async function loadDrawing(): Promise<Drawing> {
  // Calls that overlap may each reach the import, but the module loader gives them the same
  // module.
  drawing ??= await import('../../features/diagrams/Overview/IdentityGraph.tsx');
  return drawing;
}

/**
 * Renders nothing while there is no schema. The split lets the hooks of `GraphOfSchema` count on
 * having one.
 */
export function HomeIdentityGraph({ entity }: { entity: Entity }) {
  const config = useConnectionSchemaConfig();
  return config && <GraphOfSchema entity={entity} config={config} />;
}

function GraphOfSchema({ entity, config }: { entity: Entity; config: SchemaConfig }) {
  const { t } = useTranslation();
  const countText = useCountText();
  const grouping = useGrouping(entity, config);
  // Not lazy(): its placeholder stays for a third of a second, however soon the code is there.
  const [loaded, setLoaded] = useState(drawing);
  // `void` keeps the promise from being returned, as React would take it for a cleanup function.
  // If the drawing was there at mount, the same object is set again and nothing changes.
  useEffect(() => void loadDrawing().then(setLoaded), []);
  return (
    <div className="vr-home-graph">
      <header>
        <span className="vr-overline vr-cut">{countText('home.identityGraph.overline', entity.records.length)}</span>
        <Link to="/exploration" search={{ id: entity.id }}>
          {t('home.identityGraph.openInExploration')}
          <ArrowUpRight aria-hidden />
        </Link>
      </header>
      {loaded ? (
        <loaded.IdentityGraph entity={entity} config={config} {...grouping} />
      ) : (
        <ViewState kind="loading">{t('home.identityGraph.loadingGraph')}</ViewState>
      )}
    </div>
  );
}

/** By source where records name one, else by the field that groups them best. */
function useGrouping({ records }: Entity, config: SchemaConfig) {
  const { fieldLabel } = useUsecaseText(config.id);
  return useMemo(() => {
    // Without `groupingOptions` here, the graph gets that prop as undefined.
    if (fieldById(config, 'source')) return { groupBy: 'source' };
    const fields = getAttributeFields(config);
    const ids = fields.map(({ id }) => id);
    // The ranking is wrapped in a list of one, since a single entity is drawn. The options keep
    // the order of the schema's fields.
    return {
      groupBy: chooseAutoAttribute([rankEntityAttributes(records, ids, config)], ids),
      groupingOptions: fields.map((field) => ({ id: field.id, label: fieldLabel(field) })),
    };
  }, [config, records, fieldLabel]);
}
