/*
 * Heads a comparison with both entities next to each other and the page's action beside them. Each
 * side goes from its slot mark to its name and then to a line that depends on whether the entity
 * has loaded. One heading names both for screen readers, as the visible names are plain
 * paragraphs.
 */
import { useTranslation } from 'react-i18next';
import { CompareSlot } from '../../../components/CompareSlot.tsx';
import type { Both } from '../../../components/dual-rich-table/DualRichTable.tsx';
import { EntityLabel } from '../../../components/EntityLabel.tsx';
import type { HeaderAction } from '../../../components/page/header-action.ts';
import { PageHeaderActionSlot } from '../../../components/page/PageHeader.tsx';
import { EntityFacts } from '../entity-facts.tsx';
import './CompareHeader.css';
import type { ComparedLookup } from './use-compared-entity.ts';

/** Names both sides, each with its facts. */
export function CompareHeader({ sides: [a, b], action }: { sides: Both<ComparedLookup>; action: HeaderAction }) {
  const { t } = useTranslation();
  return (
    <header className="vr-page-header">
      <div className="vr-page-header-text">
        <p className="vr-overline">{t('exploration.compare.kicker')}</p>
        <h1 className="vr-visually-hidden">{t('exploration.compare.headingA11y', { a: a.name, b: b.name })}</h1>
        <div className="vr-compare-sides">
          <Side side="A" of={a} />
          <Side side="B" of={b} />
        </div>
      </div>
      <PageHeaderActionSlot action={action} />
    </header>
  );
}

/**
 * Passes the whole lookup on, so the line below the name can change from id to facts as soon as
 * loaded is filled.
 */
function Side({ side, of: compared }: { side: 'A' | 'B'; of: ComparedLookup }) {
  return (
    <div className="vr-compare-side">
      <CompareSlot side={side} />
      <p>
        <EntityLabel label={compared.name} />
      </p>
      <Subline {...compared} />
    </div>
  );
}

/**
 * Facts need the loaded entity. Until then the id stands here, or a text that it is being resolved
 * where the id is still empty.
 */
function Subline({ id, loaded }: ComparedLookup) {
  const { t } = useTranslation();
  return (
    <div className="vr-compare-subline">
      {loaded ? (
        <EntityFacts entity={loaded.entity} />
      ) : (
        <span className="vr-mono">{id || t('exploration.tabs.resolving')}</span>
      )}
    </div>
  );
}
