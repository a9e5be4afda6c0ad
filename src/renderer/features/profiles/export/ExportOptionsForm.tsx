/*
 * Shows the options of an export, previews the files it would write and starts the run. The form
 * becomes options, and the options together with the record count become a plan of files that
 * feeds both the preview and the run. The state of the run lives in a store outside the component
 * under the key of the subject, so an export that is still going outlasts the page. The preview
 * also looks up which planned files exist already, except while those are the run's own.
 */
import { useQuery } from '@tanstack/react-query';
import { type ComponentProps, type ReactNode, useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { DataExportSubject } from '../../../../shared/ipc-contracts/export.ts';
import { Card } from '../../../components/Card.tsx';
import type { PageHeaderSpec } from '../../../components/page/PageHeader.tsx';
import { PageLayout } from '../../../components/page/PageLayout.tsx';
import { Button } from '../../../components/ui/Button.tsx';
import { Field } from '../../../components/ui/Field.tsx';
import { Input } from '../../../components/ui/Input.tsx';
import { vandrelBridge } from '../../../lib/bridge.ts';
import { useStored } from '../../../lib/keyed-store.ts';
import { useFormatters } from '../../../providers/LocaleProvider.tsx';
import { useCountText } from '../../../providers/use-count-text.ts';
import { CheckboxRow } from '../CheckboxRow.tsx';
import { ExportBand } from './ExportBand.tsx';
import './ExportOptionsForm.css';
import {
  type ExportForm,
  expectedRecords,
  exportOptions,
  NEW_EXPORT,
  type PlannedFiles,
  plannedFiles,
} from './export-form.ts';
import { exportRuns, runExport, subjectKey } from './export-run.ts';
import { NumberChoice } from './NumberChoice.tsx';
import { useExportFolder } from './use-export-folder.ts';

export interface ExportOptionsFormProps {
  subject: DataExportSubject;
  name: string;
  /** Null when nobody knows. */
  recordCount: number | null;
  header: PageHeaderSpec;
  /**
   * Goes above the card; false or undefined shows nothing.
   */
  notice: ReactNode;
}

export function ExportOptionsForm({ subject, name, recordCount, header, notice }: ExportOptionsFormProps) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const [form, setForm] = useState(NEW_EXPORT);
  // The updater form merges into the latest state, so two changes in a row don't undo each other.
  // The merge is shallow: `limit` and `split` must be passed whole.
  const change = (changes: Partial<ExportForm>) => setForm((before) => ({ ...before, ...changes }));
  const { folder, chooseFolder } = useExportFolder();
  const run = useExportRun(subjectKey(subject));

  const options = exportOptions(form);
  const files = plannedFiles(options, { name, recordCount });
  // A limit caps the known count: 200 of 1,000 records gives 200, and no limit gives 1,000. With
  // an unknown count a limit of 200 gives 200, and no limit gives null.
  const totalRecords = expectedRecords(options.limit, recordCount);
  /** What is being written, or has just been, are these files. */
  const target = [folder, ...files.names(1), files.count].join('/');
  const [writtenTarget, setWrittenTarget] = useState<string>();
  // The files on disk are then this run's own, so the preview below gets no folder and doesn't
  // warn about replacing them. After the run, going from one file to three changes `target` and
  // brings the check back.
  const isWritten = run.at === 'running' || (run.at === 'done' && target === writtenTarget);

  const start = async () => {
    // The button is disabled without a folder; the check also narrows `folder` to a string for
    // `targetDir`.
    if (folder === null) return false;
    // Kept from the moment of the start, because `target` moves on with each later change of the
    // form or folder.
    setWrittenTarget(target);
    return runExport(subject, { targetDir: folder, baseName: files.baseName, options, totalRecords });
  };
  return (
    <PageLayout
      header={header}
      actions={{
        save: {
          label: t('profiles.export.run'),
          disabled: folder === null || run.at === 'running',
          onSave: start,
          prompt: false,
        },
      }}
    >
      {notice}
      <Card
        title={t('profiles.export.optionsTitle')}
        description={
          recordCount === null
            ? t('profiles.export.sizeUnknown')
            : t('profiles.export.sizeKnown', { count: recordCount, records: formatNumber(recordCount) })
        }
        action={{
          kind: 'switch',
          label: t('profiles.export.formatLabel'),
          value: form.format,
          options: [
            { value: 'jsonl', label: 'JSONL' },
            { value: 'csv', label: 'CSV' },
          ],
          // The cast relies on the two options above being the values the switch can hand back.
          onChange: (format) => change({ format: format as ExportForm['format'] }),
        }}
      >
        <div className="vr-export-form">
          <p>{t(`profiles.export.${form.format === 'csv' ? 'formatCsvHint' : 'formatJsonlHint'}`)}</p>
          <CheckboxRow
            label={t('profiles.export.entityIdLabel')}
            description={t('profiles.export.entityIdHint')}
            checked={form.enrichEntityId}
            onChange={(enrichEntityId) => change({ enrichEntityId })}
          />
          <div className="vr-export-amounts">
            <NumberChoice
              label={t('profiles.export.limitLabel')}
              all={t('profiles.export.limitAll')}
              limited={t('profiles.export.limitFirst')}
              value={form.limit}
              onChange={(limit) => change({ limit })}
            />
            <NumberChoice
              label={t('profiles.export.splitLabel')}
              all={t('profiles.export.splitOne')}
              limited={t('profiles.export.splitEvery')}
              value={form.split}
              onChange={(split) => change({ split })}
            />
          </div>
          <Field
            label={t('profiles.export.destinationLabel')}
            hint={<FilesPreview files={files} folder={isWritten ? null : folder} />}
          >
            <FolderInput folder={folder} onChoose={chooseFolder} />
          </Field>
        </div>
        <ExportBand run={run} />
      </Card>
    </PageLayout>
  );
}

/**
 * The remaining props go to the input, so a wrapper can set its id or ARIA attributes. They are
 * spread first, which keeps them from overriding `readOnly` and `value`.
 */
function FolderInput({
  folder,
  onChoose,
  ...input
}: { folder: string | null; onChoose: () => void } & ComponentProps<'input'>) {
  const { t } = useTranslation();
  return (
    <div className="vr-export-folder">
      <Input
        {...input}
        readOnly
        value={folder ?? ''}
        title={folder ?? undefined}
        placeholder={t('profiles.export.destinationPlaceholder')}
      />
      <Button variant="outline" onClick={onChoose}>
        {t('profiles.export.chooseFolder')}
      </Button>
    </div>
  );
}

/** What became of an export is forgotten with the page that has shown it. */
function useExportRun(key: string) {
  useEffect(
    () => () => {
      // Runs on unmount and, with the old key, when the key changes. It reads the store at that
      // moment and not the state of the last render. A run still going is kept, so coming back to
      // the page finds its progress.
      if (exportRuns.get(key).at !== 'running') exportRuns.forget(key);
    },
    [key],
  );
  return useStored(exportRuns, key);
}

/** The files to come. Without a folder nobody asks which of them are there. */
function FilesPreview({ files, folder }: { files: PlannedFiles; folder: string | null }) {
  const countText = useCountText();
  // The first name and the count stand for the whole list in the query key, since the parts share
  // one base name and are numbered from 1.
  const [firstName] = files.names(1);
  // Without an answer, be it pending, failed or not asked for, 0 means no warning. Nothing is
  // cached, so the folder is looked at again when the preview is next mounted.
  const { data: present = 0 } = useQuery({
    queryKey: ['files-to-replace', folder, firstName, files.count],
    // Checks all planned names, not just the three shown. The fallback for `folder` is there for
    // the type: `enabled` holds the query back while it is null.
    queryFn: async () => (await vandrelBridge().fs.existingFiles(folder ?? '', files.names())).length,
    enabled: folder !== null,
    staleTime: 0,
    gcTime: 0,
    retry: false,
  });
  return (
    <>
      {countText('profiles.export.preview', files.count, { files: files.names(3).join(', ') })}
      {folder !== null && present > 0 && (
        <span className="vr-field-warning">{countText('profiles.export.willReplace', present)}</span>
      )}
    </>
  );
}
