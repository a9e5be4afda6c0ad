/*
 * Compares a newer file with a stored list and lets the user decide what becomes of it. The state
 * is held outside and changed through steps: without a newer file there is an upload, then a
 * loading text while isComparing is set, then the comparison with its two page actions. Saving
 * updates the list and then runs it. A file with other columns isn't stored at all but goes on as
 * a new search.
 */
import { useEffect, useEffectEvent, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { baseName, humanizeName } from '../../../shared/file-names.ts';
import type { ScreeningList } from '../../../shared/screening-list.ts';
import { DiagramCard } from '../../components/diagram-card/DiagramCard.tsx';
import { PageLayout } from '../../components/page/PageLayout.tsx';
import type { PageActions } from '../../components/page/page-actions.ts';
import { StatTiles } from '../../components/stat-tiles/StatTiles.tsx';
import { Notice } from '../../components/ui/Notice.tsx';
import { ViewState } from '../../components/ui/ViewState.tsx';
import { vandrelBridge } from '../../lib/bridge.ts';
import { ipcErrorMessage } from '../../lib/ipc-error-message.ts';
import { track } from '../../lib/track.ts';
import { useFormatters } from '../../providers/LocaleProvider.tsx';
import './ListUpdate.css';
import { QueryFileUpload } from './QueryFileUpload.tsx';
import type { ListUpdateState, NewerFile } from './search-tabs.ts';
import type { SearchSteps } from './use-search-steps.ts';

export interface ListUpdateProps {
  state: ListUpdateState;
  steps: SearchSteps;
}

/** Gives a list a newer file, once the user has seen what that changes. */
export function ListUpdate({ state, steps }: ListUpdateProps) {
  const { t } = useTranslation();
  const text = (key: string, values = {}) => t(`batchSearch.lists.${key}`, values);
  const { list, newer, error } = state;
  const { name } = list;
  // Carries the updated list from onSave to onSaved. A ref does for this, as nothing on the page
  // shows it.
  const updated = useRef<ScreeningList>(undefined);
  // The effect has no dependencies, so a new steps object doesn't trigger its cleanup and drop a
  // comparison still in use. The effect event gives the cleanup the current steps.
  const forgetComparison = useEffectEvent(steps.forgetComparison);
  useEffect(() => () => forgetComparison(), []);
  // The given changes are spread last, so an error among them wins over the null. Any other change
  // clears the old message.
  const show = (changed: Partial<ListUpdateState>) => steps.show({ ...state, error: null, ...changed });

  // The result tells the page whether the save went through. After a failure the newer file stays
  // in the state beside the message, so the user can try again.
  const store = async ({ file, preview: { rows } }: NewerFile) => {
    try {
      updated.current = await vandrelBridge().screeningLists.update(list.id, file.filePath);
      const { added, removed, changed } = rows;
      track('Screening List Updated', { added, removed, changed, remapped: 'no' });
      return true;
    } catch (failure) {
      show({ error: ipcErrorMessage(failure) });
      return false;
    }
  };
  const isOther = newer?.preview.columnsChanged === true;
  const actions: PageActions = newer
    ? {
        save: {
          label: text(isOther ? 'preview.screenAsNew' : 'preview.apply'),
          disabled: false,
          // For a file with other columns this is true at once and store is never called.
          onSave: async () => isOther || store(newer),
          // The run needs the list that update returned, since the one in the state dates from
          // before it.
          onSaved: () => (isOther ? steps.acceptFile(newer.file) : steps.runList(updated.current ?? list)),
          prompt: { stayAfterSave: true },
        },
        cancel: { label: t('batch.common.cancel'), onClick: () => show({ newer: null }) },
      }
    : {};
  return (
    <PageLayout
      header={{
        overline: t('batchSearch.kicker'),
        title: text('preview.title', { name: humanizeName(name) }),
        description: text('updateLead', { name }),
      }}
      actions={actions}
    >
      {error !== null && <Notice>{error}</Notice>}
      {newer ? (
        <Comparison list={list} newer={newer} />
      ) : state.isComparing ? (
        <ViewState kind="loading">{t('batchSearch.run.reading')}</ViewState>
      ) : (
        <QueryFileUpload
          prompt={text('updatePrompt', { name })}
          onFile={(file) => void steps.compareFile(state, file)}
        />
      )}
    </PageLayout>
  );
}

/**
 * Each name is a key of preview.rows and of a text, and with 'Sub' added that of a description:
 * 'added' needs 'addedSub' too. Their order is that of the tiles.
 */
const CHANGES = ['added', 'removed', 'changed', 'unchanged'] as const;

/**
 * Row counts are shown only if the columns are the same; otherwise a note takes their place.
 */
function Comparison({ list, newer: { file, preview } }: { list: ScreeningList; newer: NewerFile }) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const text = (key: string, values = {}) => t(`batchSearch.lists.preview.${key}`, values);
  const key = list.keyColumn ?? t('batchSearch.lists.noKey');
  return (
    <DiagramCard title={text('cardTitle')} description={text('lead', { file: baseName(file.filePath), key })}>
      {preview.columnsChanged ? (
        <p className="vr-list-update-note">{text('columnsChanged')}</p>
      ) : (
        <>
          <StatTiles
            tiles={CHANGES.map((change) => ({
              label: text(change),
              value: formatNumber(preview.rows[change]),
              description: text(`${change}Sub`),
            }))}
          />
          {list.keyColumn === null && <p className="vr-list-update-note">{text('noKeyNote')}</p>}
        </>
      )}
    </DiagramCard>
  );
}
