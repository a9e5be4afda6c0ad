import { ArrowRight, Check } from 'lucide-react';
import { memo } from 'react';
import { useTranslation } from 'react-i18next';
import type { PickedBucket } from '../../../shared/column-profile.ts';
import type { FileProfile } from '../../../shared/file-profile.ts';
import type { ColumnDrag } from '../rich-table/column-layout.ts';
import { HeadCell, type HeadCellProps } from '../rich-table/HeadCell.tsx';
import { Select } from '../ui/Select.tsx';

export interface MappingColumn {
  /** As the file names it. */
  name: string;
  /** Over the rows that pass the filters. */
  profile: FileProfile['profiles'][string];
  /** The record field that it feeds; empty when it is skipped. */
  field: string;
}

/** A record field to choose; that with the empty id skips the column. */
export interface FieldOption {
  id: string;
  label: string;
}

interface FieldPickerProps extends Pick<MappingColumn, 'name' | 'field'> {
  fields: readonly FieldOption[];
  onMap: (column: string, field: string) => void;
}

interface MappingHeadProps extends FieldPickerProps, Pick<HeadCellProps, 'pinned' | 'width'> {
  profile: MappingColumn['profile'];
  onPick: (column: string, bucket: PickedBucket) => void;
  drag: ColumnDrag;
  onResize: (column: string, px: number) => void;
  onResetWidth: (column: string) => void;
}

/** A file's column with the field that it feeds. Drawn again only when something of this column has changed. */
export const MappingHead = memo(function MappingHead(props: MappingHeadProps) {
  const { name, profile, field, fields, onMap, pinned, onPick, drag, width, onResize, onResetWidth } = props;
  return (
    <HeadCell
      label={name}
      kind={profile.kind}
      profile={profile}
      onPick={(bucket) => onPick(name, bucket)}
      pinned={pinned}
      width={width}
      sortable={false}
      drag={drag.thProps(name)}
      onResize={(px) => onResize(name, px)}
      onResetWidth={() => onResetWidth(name)}
      control={<FieldPicker name={name} field={field} fields={fields} onMap={onMap} />}
      muted={field === ''}
    />
  );
});

export function FieldPicker({ name, field, fields, onMap }: FieldPickerProps) {
  const { t } = useTranslation();
  const isMapped = field !== '';
  const Glyph = isMapped ? Check : ArrowRight;
  return (
    <div className="vr-field-picker" data-on={isMapped || undefined}>
      <Glyph aria-hidden />
      <Select
        aria-label={t('ui.mappingTable.fieldFor', { column: name })}
        value={field}
        onChange={(event) => onMap(name, event.target.value)}
      >
        {fields.map(({ id, label }) => (
          <option key={id} value={id}>
            {label}
          </option>
        ))}
      </Select>
    </div>
  );
}
