/*
 * Builds the page header above a run's results: a title and facts from the run's metadata, and a
 * menu of what can follow. The menu begins as the JSON export alone, then gets either the two list
 * actions or the screen-file entry put in front of it. The run's age is a component of its own, so
 * its ticker redraws that text and not the whole header.
 */
import { Braces, FileUp, LoaderCircle, Play } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { BatchSearchMetadata } from '../../../shared/batch-search.ts';
import { fileStem, humanizeName } from '../../../shared/file-names.ts';
import { Menu, type MenuEntry } from '../../components/menu/Menu.tsx';
import type { PageHeaderSpec } from '../../components/page/PageHeader.tsx';
import { formatAge } from '../../lib/format-age.ts';
import { useTicker } from '../../lib/use-ticker.ts';
import { useCountText } from '../../providers/use-count-text.ts';
import type { JsonExport } from './run-file.ts';
import { useScreenFileButton } from './use-screen-file-button.ts';

/** What to do next with the list whose run is shown. */
export interface ListActions {
  onRunAgain: () => void;
  onUpdate: () => void;
}

/** The header of a run's results, with the menu of what can follow. */
export function useResultsHeader(
  metadata: BatchSearchMetadata,
  listActions: ListActions | undefined,
  { isSaving, save }: JsonExport,
): PageHeaderSpec {
  const { t } = useTranslation();
  const countText = useCountText();
  const screenFile = useScreenFileButton();
  const { list, input, searchRules } = metadata;

  const items: MenuEntry[] = [
    {
      label: t('batchSearch.export.json'),
      hint: t('batchSearch.export.jsonTitle'),
      icon: isSaving ? LoaderCircle : Braces,
      busy: isSaving,
      disabled: isSaving,
      onSelect: () => void save(),
    },
  ];
  // The list actions win: the screen-file entry is offered only without them. In the simple
  // interface useScreenFileButton gives undefined, which leaves the export alone. One unshift with
  // both entries keeps their order: update, run again, export.
  if (listActions) {
    const text = (key: string) => t(`batchSearch.lists.${key}`);
    items.unshift(
      { label: text('update'), hint: text('updateHint'), icon: FileUp, onSelect: listActions.onUpdate },
      { label: text('runAgain'), hint: text('runAgainHint'), icon: Play, onSelect: listActions.onRunAgain },
    );
  } else if (screenFile) {
    const { label, title: hint, icon, onClick: onSelect } = screenFile;
    items.unshift({ label, hint, icon, onSelect });
  }
  return {
    overline: t('batchSearch.kicker'),
    title: t('batchSearch.resultsTitle', { name: humanizeName(list?.name ?? fileStem(input.fileName)) }),
    meta: [
      { value: input.fileName, mono: true },
      { value: countText('batchSearch.results.metaQueryRows', input.rows) },
      { value: t('batchSearch.results.metaRuleSet', { ruleSet: searchRules.used }) },
    ],
    action: {
      kind: 'menu',
      label: t('batchSearch.results.menuTrigger'),
      info: <RunAge startedAt={metadata.startedAt} />,
      menu: <Menu items={items} />,
    },
  };
}

const REREAD_MS = 30_000; // the age counts in minutes
const MINUTE_MS = 60_000;

function RunAge({ startedAt }: Pick<BatchSearchMetadata, 'startedAt'>) {
  const { t } = useTranslation();
  // A start time ahead of this clock would make the age negative, so it counts as 0. An age of
  // 59,999 ms still reads as just now; from 60,000 ms on, the age itself is told.
  const ageMs = Math.max(0, useTicker(REREAD_MS) - Date.parse(startedAt));
  return ageMs < MINUTE_MS
    ? t('batchSearch.results.ranJustNow')
    : t('batchSearch.results.ranAgo', { age: formatAge(t, ageMs) });
}
