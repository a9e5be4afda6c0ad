/*
 * Offers one tile for each use case, with its label, description and picture, and reports the
 * chosen one to the parent, which holds the value.
 */
import { useTranslation } from 'react-i18next';
import { USE_CASE_IDS, type UseCaseId } from '../../../../shared/use-cases.ts';
import { ChoiceTiles } from '../../../components/ChoiceTiles.tsx';
import { SchemaPreview } from './SchemaPreview.tsx';

/** What the records of a profile will be about, which can't be changed later. */
export function SchemaTiles({
  value,
  isLocked,
  onChange,
}: {
  value: UseCaseId;
  /**
   * Disables each tile except the chosen one and gives the reason as its title. When this is
   * false, the spread in the options adds nothing, so the tiles stay free to choose.
   */
  isLocked: boolean;
  onChange: (schema: UseCaseId) => void;
}) {
  const { t } = useTranslation();
  return (
    <ChoiceTiles
      label={t('profiles.form.schemaLabel')}
      value={value}
      onChange={onChange}
      options={USE_CASE_IDS.map((schema) => ({
        value: schema,
        label: t(`profiles.form.schemaOption.${schema}`),
        description: t(`profiles.form.schemaDescription.${schema}`),
        preview: <SchemaPreview schema={schema} />,
        ...(isLocked && schema !== value && { disabled: true, title: t('profiles.form.schemaLocked') }),
      }))}
    />
  );
}
