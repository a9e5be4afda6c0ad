/*
 * Edits the part of the settings that picks the cases of a run: size, number of cases, impact and
 * coherence. It keeps no state of its own; each control reports just the field it changes, and the
 * owner merges that into the settings. Whether an entry is valid is worked out from the settings
 * on each render, by the functions that come with them.
 */
import { useTranslation } from 'react-i18next';
import { Card } from '../../../../components/Card.tsx';
import { Input } from '../../../../components/ui/Input.tsx';
import { CheckboxGroup, ControlGroup } from './ControlGroup.tsx';
import { COHERENCE_TIERS, IMPACT_KINDS } from './run/scan.ts';
import './FiltersCard.css';
import { type AutoResolveSettings, filtersOf, isSizeInvalid, maxCasesOf } from './settings.ts';

/** Which cases a run handles, and how many. */
export function FiltersCard({
  settings,
  onChange,
}: {
  settings: AutoResolveSettings;
  /**
   * Gets only the changed field, so the caller has to keep the others.
   */
  onChange: (change: Partial<AutoResolveSettings>) => void;
}) {
  const { t } = useTranslation();
  const text = (key: string) => t(`review.auto.filters.${key}`);
  // Judged for both bounds together, so an invalid size marks both inputs, whichever was typed
  // last.
  const isInvalid = isSizeInvalid(filtersOf(settings));
  // Stores the text as it was typed, without turning it into a number, so half-finished entries
  // stay in the field. The placeholder is also the accessible name, since the group's legend
  // covers both inputs.
  const bound = (key: 'minSize' | 'maxSize', placeholder: string) => (
    <Input
      inputMode="numeric"
      value={settings[key]}
      placeholder={placeholder}
      aria-label={placeholder}
      aria-invalid={isInvalid || undefined}
      onChange={({ target }) => onChange({ [key]: target.value })}
    />
  );
  // An invalid limit, for which maxCasesOf gives null, is marked on its input only, while an
  // invalid size also gets a message.
  return (
    <Card title={text('title')} description={text('description')}>
      <div className="vr-run-filters">
        <ControlGroup label={text('sizeLabel')} {...(isInvalid && { error: text('sizeInvalid') })}>
          <span className="vr-run-size">
            {bound('minSize', text('minPlaceholder'))}–{bound('maxSize', text('maxPlaceholder'))}
            {text('sizeUnit')}
          </span>
        </ControlGroup>
        <ControlGroup label={text('maxCasesLabel')}>
          <Input
            className="vr-run-limit"
            inputMode="numeric"
            value={settings.maxCases}
            placeholder={text('maxCasesPlaceholder')}
            aria-label={text('maxCasesLabel')}
            aria-invalid={maxCasesOf(settings) === null || undefined}
            onChange={({ target }) => onChange({ maxCases: target.value })}
          />
        </ControlGroup>
        <CheckboxGroup
          label={text('impactLabel')}
          options={IMPACT_KINDS.map((value) => ({ value, label: text(`impact.${value}`) }))}
          ticked={settings.impacts}
          onChange={(impacts) => onChange({ impacts })}
        />
        <CheckboxGroup
          label={text('coherenceLabel')}
          options={COHERENCE_TIERS.map((value) => ({ value, label: text(`coherence.${value}`) }))}
          ticked={settings.coherence}
          onChange={(coherence) => onChange({ coherence })}
        />
      </div>
    </Card>
  );
}
