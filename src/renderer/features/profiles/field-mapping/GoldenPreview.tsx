/*
 * Previews the entity label and the golden record for the fields as they are arranged in the form.
 * Without a stored profile the boxes hold placeholders. With one, the user can ask for a real
 * entity, which usePreviewEntity looks up, and its values replace the placeholders once they are
 * there. The state of that lookup also drives the checkbox and the note beside it.
 */
import { type ReactNode, useId, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { CheckboxRow } from '../CheckboxRow.tsx';
import './GoldenPreview.css';
import {
  entityPreview,
  type FilledPreview,
  type GoldenPreview as GoldenPreviewFields,
  placeholderPreview,
} from './golden-preview.ts';
import { type PreviewEntity, usePreviewEntity } from './use-preview-entity.ts';

/** The entity label and the golden record as the form has them now, before they are saved. */
export function GoldenPreview({
  fields,
  profileId,
}: {
  fields: GoldenPreviewFields;
  /** Without it there is no entity to show yet. */
  profileId?: string | undefined;
}) {
  return (
    <div className="vr-golden-preview">
      {profileId === undefined ? (
        <PreviewBoxes {...placeholderPreview(fields)} />
      ) : (
        <EntityPreview fields={fields} profileId={profileId} />
      )}
    </div>
  );
}

/**
 * Placeholders stay until the lookup has filled values, so the boxes aren't empty while it loads
 * or after it fails.
 */
function EntityPreview({ fields, profileId }: { fields: GoldenPreviewFields; profileId: string }) {
  const [isWanted, setIsWanted] = useState(false);
  // isWanted is just the user's wish. What is shown follows the state that the hook returns, which
  // may be unable to meet it.
  const preview = usePreviewEntity(profileId, isWanted);
  const filled = preview.at === 'looked-up' ? preview.filled : null;
  return (
    <>
      <EntityPreviewOption preview={preview} onChange={setIsWanted} />
      {filled ? (
        <PreviewBoxes {...entityPreview(fields, filled.entity, filled.config)} isReal />
      ) : (
        <PreviewBoxes {...placeholderPreview(fields)} />
      )}
    </>
  );
}

/**
 * The checkbox follows the lookup and not the wish: it is ticked in 'looked-up' alone. It can be
 * switched there and in 'off', and is disabled in the other states, where EntityNote gives a
 * reason for all but 'reading-recent'.
 */
function EntityPreviewOption({ preview, onChange }: { preview: PreviewEntity; onChange: (isWanted: boolean) => void }) {
  const { t } = useTranslation();
  return (
    <CheckboxRow
      label={t('profiles.externalForm.previewWithEntity')}
      description={<EntityNote preview={preview} />}
      checked={preview.at === 'looked-up'}
      disabled={preview.at !== 'looked-up' && preview.at !== 'off'}
      onChange={onChange}
    />
  );
}

function EntityNote({ preview }: { preview: PreviewEntity }) {
  const { t } = useTranslation();
  switch (preview.at) {
    case 'reading-recent':
    case 'off':
      return null;
    case 'no-recent':
      return t('profiles.externalForm.previewNoEntity');
    case 'not-connected':
      return t('profiles.externalForm.previewNotConnected');
    case 'looked-up': {
      // An entity that was found wins over an error. With neither, settled tells an entity that
      // doesn't exist from one that is still being read.
      const { entity, error, settled } = preview.lookup;
      if (entity) return <span className="vr-mono">{entity.id}</span>;
      if (error) return t('profiles.externalForm.previewEntityFailed', { detail: error.message });
      return t(`profiles.externalForm.${settled ? 'previewEntityMissing' : 'previewEntityLoading'}`);
    }
  }
}

/**
 * Draws real and placeholder values in the same way. data-placeholder is left out for real ones,
 * because React omits an attribute that is undefined. A label of null and a panel without fields
 * each get a text of their own.
 */
function PreviewBoxes({ label, panel, isReal = false }: FilledPreview & { isReal?: boolean }) {
  const { t } = useTranslation();
  return (
    <>
      <PreviewBox title={t('profiles.externalForm.previewLabel')}>
        {label === null ? (
          <p className="vr-golden-preview-none">{t('profiles.externalForm.previewLabelEmpty')}</p>
        ) : (
          <p className="vr-golden-preview-label" data-placeholder={isReal ? undefined : true}>
            {label}
          </p>
        )}
      </PreviewBox>
      <PreviewBox title={t('profiles.externalForm.previewGolden')}>
        {panel.length === 0 ? (
          <p className="vr-golden-preview-none">{t('profiles.externalForm.previewGoldenEmpty')}</p>
        ) : (
          <dl data-placeholder={isReal ? undefined : true}>
            {panel.map((field) => (
              <div key={field.id}>
                <dt>{field.label.toLowerCase()}</dt>
                <dd className="vr-cut" title={field.value}>
                  {field.value}
                </dd>
              </div>
            ))}
          </dl>
        )}
      </PreviewBox>
    </>
  );
}

/**
 * useId gives each box its own heading id, so that the two boxes of a preview don't share a label.
 */
function PreviewBox({ title, children }: { title: string; children: ReactNode }) {
  const titleId = useId();
  return (
    <section aria-labelledby={titleId}>
      <h4 id={titleId}>{title}</h4>
      <div className="vr-golden-preview-box">{children}</div>
    </section>
  );
}
