/*
 * Shows the golden record part of the field mapping: a head with a button that shows all fields,
 * and below it the list next to a preview. GoldenFields picks between an error, loading, an empty
 * state and the editor. Order and hidden fields come from the parent and changes go back to it
 * through callbacks, so list and preview draw on the same unsaved state.
 */
import { useTranslation } from 'react-i18next';
import type { GoldenFieldsInfo } from '../../../../shared/external-schema/golden.ts';
import { Button } from '../../../components/ui/Button.tsx';
import { ViewState } from '../../../components/ui/ViewState.tsx';
import { GoldenFieldsList } from './GoldenFieldsList.tsx';
import './GoldenFieldsSection.css';
import { GoldenPreview } from './GoldenPreview.tsx';
import { toSelection } from './golden-order.ts';
import { goldenPreview } from './golden-preview.ts';

/**
 * golden and goldenError together tell the state: both null means loading, and an error takes
 * precedence over fields that are there. Hidden ids stay in goldenOrder, since the list draws its
 * rows from it.
 */
export interface GoldenFieldsSectionProps {
  golden: GoldenFieldsInfo | null;
  goldenError: string | null;
  /** Field ids, and the separator that ends the entity label. */
  goldenOrder: readonly string[];
  goldenHidden: ReadonlySet<string>;
  onGoldenOrderChange: (order: readonly string[]) => void;
  onToggleGolden: (fieldId: string) => void;
  onShowAllGolden: () => void;
  /** Left out while the profile isn't stored yet. */
  profileId?: string | undefined;
}

/** Which fields the golden record shows, in which order, and how many of them label the entity. */
export function GoldenFieldsSection(props: GoldenFieldsSectionProps) {
  // The button appears once there are fields, and is disabled while none is hidden, as it would
  // change nothing then.
  const { t } = useTranslation();
  const { golden, goldenHidden, onShowAllGolden } = props;
  return (
    <>
      <header className="vr-golden-head">
        <div>
          <h3>{t('profiles.externalForm.goldenTitle')}</h3>
          <p>{t('profiles.externalForm.goldenLead')}</p>
        </div>
        {golden && golden.fields.length > 0 && (
          <Button variant="outline" size="sm" disabled={goldenHidden.size === 0} onClick={onShowAllGolden}>
            {t('profiles.externalForm.goldenShowAll')}
          </Button>
        )}
      </header>
      <GoldenFields {...props} />
    </>
  );
}

function GoldenFields({
  golden,
  goldenError,
  goldenOrder,
  goldenHidden,
  onGoldenOrderChange,
  onToggleGolden,
  profileId,
}: GoldenFieldsSectionProps) {
  const { t } = useTranslation();
  // The error has to be checked before the missing fields, or a failed read would look like
  // loading forever.
  if (goldenError !== null) {
    return <p className="vr-tone-destructive">{t('profiles.externalForm.goldenError', { detail: goldenError })}</p>;
  }
  if (!golden) return <ViewState kind="loading">{t('profiles.externalForm.goldenLoading')}</ViewState>;
  if (golden.fields.length === 0) {
    return <ViewState kind="empty">{t('profiles.externalForm.goldenNoFields')}</ViewState>;
  }

  // The order holds ids alone, so the labels are looked up here. An id without a field in golden
  // is shown as it is.
  const labels = new Map(golden.fields.map(({ id, label }) => [id, label]));
  const labelOf = (id: string) => labels.get(id) ?? id;
  // The preview is worked out again on each render from the current order and hidden fields, so a
  // move or a toggle shows in it before anything is saved.
  return (
    <div className="vr-golden">
      <div>
        <GoldenFieldsList
          order={goldenOrder}
          hidden={goldenHidden}
          labelOf={labelOf}
          onOrderChange={onGoldenOrderChange}
          onToggle={onToggleGolden}
        />
        <p className="vr-golden-hint">{t('profiles.externalForm.goldenHint')}</p>
      </div>
      <GoldenPreview fields={goldenPreview(toSelection(goldenOrder, goldenHidden), labelOf)} profileId={profileId} />
    </div>
  );
}
