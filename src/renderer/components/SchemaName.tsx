/*
 * Shows a schema as an icon with a translated label, cut where room is short and whole in the
 * tooltip.
 */
import type { TFunction } from 'i18next';
import { Building2, Shapes, User } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import './SchemaName.css';

/**
 * Other schemas get the general `Shapes` icon.
 */
const ICONS: Record<string, typeof User> = { person: User, company: Building2 };

export function schemaLabel(schema: string, t: TFunction): string {
  // A schema without a translation is shown under its raw name.
  return t(`profiles.schema.${schema}`, { defaultValue: schema });
}

/** What the records of a profile are about. */
export function SchemaName({ schema }: { schema: string }) {
  const { t } = useTranslation();
  const Icon = ICONS[schema] ?? Shapes;
  const label = schemaLabel(schema, t);
  return (
    <span className="vr-schema-name" title={label}>
      <Icon aria-hidden />
      <span className="vr-cut">{label}</span>
    </span>
  );
}
