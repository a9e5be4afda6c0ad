import { z } from 'zod';
import { columnMappingSchema, filledText } from './common.ts';

export const themePreferenceSchema = z.enum(['system', 'light', 'dark']);
export type ThemePreference = z.infer<typeof themePreferenceSchema>;

export const localePreferenceSchema = z.enum(['system', 'en', 'de']);
export type LocalePreference = z.infer<typeof localePreferenceSchema>;

export const autoHideUISchema = z.boolean();
export const analyticsDisabledSchema = z.boolean();
export const releaseNotesOnUpgradeSchema = z.boolean();

/** While active, only the profiles on the list are shown. */
export const demoModeStateSchema = z.object({ active: z.boolean(), allowList: z.array(filledText) });
export type DemoModeState = z.infer<typeof demoModeStateSchema>;

export interface AuthAccount {
  name: string;
  email: string;
  /** "ADMIN" for a platform administrator; most accounts have none. */
  role?: string;
}

/** A use-case id for a local connection, the connection's storage key for an external one. */
export const templateSchemaKeySchema = z.string().min(1).max(100);

export const mappingTemplateDraftSchema = z.object({
  id: filledText.optional(),
  name: z.string().min(1).max(80),
  useCaseId: templateSchemaKeySchema,
  columnMapping: columnMappingSchema,
});
export type MappingTemplateDraft = z.infer<typeof mappingTemplateDraftSchema>;
export type MappingTemplate = MappingTemplateDraft & { id: string };

/** A review case that this installation holds claimed. */
export const reviewLockRecordSchema = z.object({
  caseId: filledText,
  entityId: filledText,
  candidateEntityIds: z.array(filledText).optional(),
  /** The token that the engine gave for the claim. */
  lock: filledText,
  /** Who claimed it: several may do so here. Records of older versions don't tell. */
  actorId: filledText.optional(),
});
export type ReviewLockRecord = z.infer<typeof reviewLockRecordSchema>;
