/*
 * Offers a button for each field in which the typed text could be searched for, unless the field
 * has a chip already. A click adds the text as a chip and hands over the resulting parameters.
 */
import type { SearchParams } from '../../../shared/entity-engine.ts';
import type { SchemaConfig } from '../../../shared/use-cases.ts';
import { Button } from '../../components/ui/Button.tsx';
import { chipsOf, paramsOf, withChip } from './FieldSearchBox/search-chips.ts';
import { fieldsFor } from './FieldSearchBox/search-options.ts';
import { useOfferedFields } from './FieldSearchBox/use-offered-fields.ts';
import './FieldOffers.css';

export interface FieldOffersProps {
  config: SchemaConfig | null;
  /** The chips, whose fields are taken. */
  params: SearchParams | null;
  text: string;
  onChoose: (params: SearchParams) => void;
}

/** For a text that is nobody's id: one click searches for it in a field. */
export function FieldOffers({ config, params, text, onChoose }: FieldOffersProps) {
  const fields = useOfferedFields(config);
  const chips = chipsOf(params, fields);
  // A field with a chip is dropped because withChip would replace its value. With a chip Port =
  // Kiel and the text "Elbe", Port isn't offered again.
  const offers = fieldsFor(text.trim(), fields).filter(({ field }) => !chips.has(field.id));
  return (
    <span className="vr-field-offers">
      {offers.map(({ field, value }) => (
        <Button
          key={field.id}
          variant="outline"
          size="sm"
          onClick={() => onChoose(paramsOf(withChip(chips, field.id, value), fields) ?? {})}
        >
          <span className="vr-cut">
            {field.label} = {value}
          </span>
        </Button>
      ))}
    </span>
  );
}
