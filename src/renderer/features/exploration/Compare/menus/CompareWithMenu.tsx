/*
 * Offers three ways to choose the right side of a comparison whose left side is the given entity:
 * the other open entity tabs, related entities, and a typed id. All three end in the same call
 * that opens the compare tab; the two lists pass a name along, the typed id has none. The typed id
 * is first checked by a mutation, and the menu closes only once the entity has been found. A
 * failed check leaves the menu open with a message.
 */
import { useMutation } from '@tanstack/react-query';
import { ArrowRight } from 'lucide-react';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { messageOf } from '../../../../../shared/error-message.ts';
import type { Entity } from '../../../../../shared/record-fields.ts';
import type { SchemaConfig } from '../../../../../shared/use-cases.ts';
import { useMenuClose } from '../../../../components/menu/Menu.tsx';
import { Button } from '../../../../components/ui/Button.tsx';
import { Input } from '../../../../components/ui/Input.tsx';
import { Spinner } from '../../../../components/ui/Spinner.tsx';
import { useEntityCheck } from '../../../../connection/use-entity-lookup.ts';
import { useExplorationWorkspace } from '../../../workspace/ExplorationWorkspaceProvider.tsx';
import { useOpenAndShow } from '../../../workspace/use-open-and-show.ts';
import { relatedEntityChoices } from '../../RelatedEntities/related-rows.ts';
import type { RelatedEntitiesState } from '../../RelatedEntities/use-related-entities.ts';
import './CompareWithMenu.css';
import { EntityChoiceGroup, EntityChoiceList, EntityMenu } from './EntityChoices.tsx';

export interface CompareWithMenuProps {
  entityId: string;
  /** Null until it is there. */
  entity: Entity | null;
  /**
   * While this or the entity is null, no related entities are offered, but open tabs and the id
   * field work.
   */
  config: SchemaConfig | null;
  related: Pick<RelatedEntitiesState, 'entities' | 'fetching'>;
}

/** Puts an entity beside another one: an open one, a related one, or one whose id the user knows. */
export function CompareWithMenu({ entityId, entity, config, related }: CompareWithMenuProps) {
  const { t } = useTranslation();
  const { tabs } = useExplorationWorkspace();
  const openAndShow = useOpenAndShow();
  // Without a name the options stay empty, so no rightName key is passed at all, rather than one
  // that is undefined.
  const compareWith = (rightId: string, rightName?: string) =>
    openAndShow(({ openCompareTab }) => openCompareTab(entityId, rightId, rightName ? { rightName } : {}));

  // Tabs of other kinds and the entity's own tab are left out. A tab without a name shows its id
  // instead.
  const open = tabs.flatMap((tab) =>
    tab.kind === 'entity' && tab.entityId !== entityId ? [{ id: tab.entityId, name: tab.name || tab.entityId }] : [],
  );
  // Depends on the entities list alone, so a change of the fetching flag does not compute the
  // choices again.
  const similar = useMemo(
    () => (entity && config ? relatedEntityChoices(entity, related.entities, config) : []),
    [entity, config, related.entities],
  );
  // An entity that is open is listed once, under the open tabs. With e1 as the own id, e2 open and
  // e1, e2, e3 as choices, only e3 is left here.
  const others = similar.filter(({ id }) => id !== entityId && open.every((choice) => choice.id !== id));
  // While more are being fetched the group is shown even if it is empty, so that its spinner has a
  // place and the text for an empty menu doesn't appear too early.
  const hasRelated = others.length > 0 || related.fetching;
  return (
    <div className="vr-compare-with">
      {open.length > 0 || hasRelated ? (
        <EntityMenu label={t('exploration.compare.menu.label')}>
          {open.length > 0 && (
            <EntityChoiceGroup caption={t('exploration.compare.menu.openTabsHeading')}>
              <EntityChoiceList entities={open} onPick={({ id, name }) => compareWith(id, name)} />
            </EntityChoiceGroup>
          )}
          {hasRelated && (
            <EntityChoiceGroup caption={t('exploration.compare.menu.relatedHeading')} isLoading={related.fetching}>
              <div className="vr-compare-with-related">
                <EntityChoiceList entities={others} onPick={({ id, name }) => compareWith(id, name)} />
              </div>
            </EntityChoiceGroup>
          )}
        </EntityMenu>
      ) : (
        <p>{t('exploration.compare.menu.noOpenTabs')}</p>
      )}
      <EntityIdForm ownId={entityId} onFound={(id) => compareWith(id)} />
    </div>
  );
}

/** Takes the id of any entity that there is. */
function EntityIdForm({ ownId, onFound }: { ownId: string; onFound: (entityId: string) => void }) {
  const { t } = useTranslation();
  const closeMenu = useMenuClose();
  const checkEntity = useEntityCheck();
  const [text, setText] = useState('');
  const [error, setError] = useState('');
  // The check is a mutation because it runs on demand, when the user submits, and not whenever the
  // text changes.
  const { mutate: check, isPending } = useMutation({ mutationFn: checkEntity });
  // Spaces around a pasted id don't count: ' e7 ' is compared, checked and opened as 'e7'.
  const entityId = text.trim();

  const submit = () => {
    // The button is disabled in these cases, but the Enter key calls this directly and needs the
    // same guard.
    if (entityId === '' || isPending) return;
    // Answered here without a lookup: an entity can't be compared with itself.
    if (entityId === ownId) {
      setError(t('exploration.compare.menu.sameEntity'));
      return;
    }
    // Takes away the message of an earlier try while the new check runs.
    setError('');
    // Neither is called any more once the menu has been closed.
    check(entityId, {
      // An unknown id counts as a success of the request with a false result; onError is for
      // requests that failed. Both callbacks keep the id that was submitted, even if the text is
      // edited while the check runs.
      onSuccess: (isFound) => {
        if (!isFound) {
          setError(t('exploration.compare.menu.notFound', { id: entityId }));
          return;
        }
        // Closes before the tab opens, in the same order as a pick from the lists.
        closeMenu();
        onFound(entityId);
      },
      onError: (failure) => setError(messageOf(failure)),
    });
  };
  const label = t('exploration.compare.menu.openCompare');
  return (
    <div className="vr-compare-with-id">
      <Input
        value={text}
        className="vr-mono"
        placeholder={t('exploration.compare.menu.idPlaceholder')}
        aria-label={t('exploration.compare.menu.idPlaceholder')}
        aria-invalid={error !== '' || undefined}
        onChange={(event) => {
          setText(event.target.value);
          // A message belongs to the id that was submitted, so it goes at the first edit.
          setError('');
        }}
        onKeyDown={(event) => {
          if (event.key !== 'Escape') event.stopPropagation(); // letters are the id's, not the menu's
          // Still reached for Enter, since stopPropagation holds the event back from the elements
          // around the input, not from this handler.
          if (event.key === 'Enter') submit();
        }}
      />
      <Button
        variant="outline"
        size="sm"
        className="vr-button-square"
        title={label}
        aria-label={label}
        disabled={entityId === '' || isPending}
        onClick={submit}
      >
        {isPending ? <Spinner /> : <ArrowRight aria-hidden />}
      </Button>
      {error && <p role="alert">{error}</p>}
    </div>
  );
}
