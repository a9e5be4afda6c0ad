import type { LucideIcon } from 'lucide-react';
import { OptionPicker } from '../OptionPicker.tsx';
import { useInDialog } from '../ui/in-dialog.ts';

export type PickerOption = { value: string; label: string; hint: string; disabled?: boolean };

export type PickerProps = {
  options: PickerOption[];
  /** One that no option has shows the first option and ticks none. */
  value: string;
  /** Told another value only: choosing the same one again just closes the menu. */
  onChange: (value: string) => void;
  icon: LucideIcon;
  title: string;
};

export function Picker({ options, value, onChange, icon, title }: PickerProps) {
  return (
    <OptionPicker
      items={options.map(({ value: id, ...option }) => ({ id, ...option }))}
      value={value}
      onChange={(picked) => {
        if (picked !== value) onChange(picked);
      }}
      icon={icon}
      title={title}
      edge="left"
      modal={useInDialog()}
    />
  );
}
