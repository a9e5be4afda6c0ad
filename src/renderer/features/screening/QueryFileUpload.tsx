/*
 * Wraps the general upload with the texts for screening. A caller may replace the prompt, as the
 * list update does. The row limit is only told here in the formats line; nothing in this component
 * counts rows.
 */
import { useTranslation } from 'react-i18next';
import { BATCH_SEARCH_MAX_ROWS } from '../../../shared/batch-search-preflight.ts';
import { FileUpload, type FileUploadProps } from '../../components/FileUpload.tsx';
import { useFormatters } from '../../providers/LocaleProvider.tsx';

/** Takes the file that is to be screened. */
export function QueryFileUpload({ onFile, prompt }: Pick<FileUploadProps, 'onFile' | 'prompt'>) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  return (
    <FileUpload
      onFile={onFile}
      prompt={prompt ?? t('batchSearch.upload.prompt')}
      formats={t('batchSearch.upload.formats', { max: formatNumber(BATCH_SEARCH_MAX_ROWS) })}
    />
  );
}
