import { Checkbox } from '../../components/ui/Checkbox.tsx';

export interface AccessCheckboxProps {
  assigned: boolean;
  label: string;
  onChange: (assigned: boolean) => void;
}

/**
 * Gives or takes access. A double click counts once: where the table is filtered or sorted by access, the next row has come
 * under the pointer by then.
 */
export function AccessCheckbox({ assigned, label, onChange }: AccessCheckboxProps) {
  return (
    <Checkbox
      checked={assigned}
      aria-label={label}
      onChange={({ target, nativeEvent }) => {
        if ((nativeEvent as UIEvent).detail <= 1) onChange(target.checked);
      }}
    />
  );
}
