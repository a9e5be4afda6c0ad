import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { usecaseFieldKey } from '../../shared/i18n/index.ts';
import type { FieldDef, SchemaConfig } from '../../shared/use-cases.ts';

/** The texts of a use case in the page's language; a derived schema has none, and speaks its own English. */
export function useUsecaseText(useCaseId: SchemaConfig['id']) {
  const { t, i18n } = useTranslation();
  return useMemo(() => {
    // The label of a derived schema is the name that somebody gave to a profile.
    const keepsCase = i18n.language === 'de' || useCaseId === 'custom';
    const nameOf = (label: string): string => t(`usecases.${useCaseId}.label`, { defaultValue: label });
    return {
      fieldLabel: (field: FieldDef): string =>
        t(usecaseFieldKey(useCaseId, field.id, 'label'), { defaultValue: field.label }),
      fieldPlaceholder: (field: FieldDef): string | undefined =>
        field.placeholder &&
        t(usecaseFieldKey(useCaseId, field.id, 'placeholder'), { defaultValue: field.placeholder }),
      groupLabel: (group: string): string => t(`usecases.groups.${group.toLowerCase()}`, { defaultValue: group }),
      useCaseLabel: nameOf,
      /** As it stands within a sentence: German nouns keep their capital. */
      useCaseNoun: (label: string): string => (keepsCase ? nameOf(label) : nameOf(label).toLowerCase()),
    };
  }, [t, i18n.language, useCaseId]);
}
