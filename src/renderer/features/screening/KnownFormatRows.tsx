/*
 * Lets the user screen persons, companies or all rows, and turns the pick into a row filter on the
 * type column of the suggested format.
 */
import { useTranslation } from 'react-i18next';
import type { ScreeningRowFilter } from '../../../shared/ipc-contracts/screening.ts';
import type { FormatSuggestion } from '../../../shared/known-formats.ts';
import { OptionSelect } from './OptionSelect.tsx';

export interface KnownFormatRowsProps {
  suggestion: FormatSuggestion;
  rowFilter: ScreeningRowFilter | null;
  onChange: (rowFilter: ScreeningRowFilter | null) => void;
}

/** Whom to screen of a file that holds people and organisations. */
export function KnownFormatRows({ suggestion, rowFilter, onChange }: KnownFormatRowsProps) {
  const { t } = useTranslation();
  const text = (key: string) => t(`batchSearch.formats.${key}`);
  const { column, person, company } = suggestion.format.typeColumn;
  // An option can only hold text, so the type values of a kind are joined with '|' and split again
  // on change: A and B travel as 'A|B'. No value may therefore contain a '|' itself.
  const options = [
    { value: person.join('|'), label: text('rowsPerson') },
    { value: company.join('|'), label: text('rowsCompany') },
    { value: '', label: text('rowsAll') },
  ];
  // The current filter finds its option by the joined text, so its values must be in the same
  // order as in the format.
  return (
    <OptionSelect
      label={text('rows')}
      title={suggestion.kind === 'unknown' ? text('pickRows') : undefined}
      options={options}
      value={rowFilter?.values.join('|') ?? ''}
      onChange={(values) => onChange(values === '' ? null : { column, values: values.split('|') })}
    />
  );
}
