import { z } from 'zod';
import { useCaseIdSchema } from '../shared/ipc-contracts/common.ts';
import type { Settings } from './settings.ts';

const text = z.string();
const textOrNull = text.nullable();
const texts = z.array(text);
const objects = z.array(z.looseObject({}));
const byId = (entry: z.ZodType) => z.record(text, entry);

/**
 * What each value of the settings file has to be for the program to live with it: all code relies on that. It is no more
 * than that, since files of older and newer versions are read, too. Where anything goes, whoever reads the value makes
 * the best of it.
 */
export const settingsShapes: { readonly [K in keyof Settings]: z.ZodType } = {
  profiles: z.array(z.looseObject({ id: text, name: text, useCaseId: useCaseIdSchema })),
  activeProfileId: textOrNull,
  activeExternalInstanceId: textOrNull,
  unmanagedProfiles: z.array(z.looseObject({ id: text, name: text, apiUrl: text })),
  attachedInstances: texts,
  activeOrganizationIds: byId(text),
  externalFieldRoles: byId(z.looseObject({})),
  externalGoldenFields: byId(z.unknown()),
  theme: z.unknown(),
  locale: z.unknown(),
  autoHideUI: z.boolean(),
  analyticsDisabled: z.boolean(),
  releaseNotesOnUpgrade: z.boolean(),
  lastSeenVersion: textOrNull,
  demoModeActive: z.boolean(),
  demoModeAllowList: texts,
  authAccount: z.looseObject({ name: text, email: text }).nullable(),
  mappingTemplates: z.array(z.looseObject({ id: text, name: text, useCaseId: text, columnMapping: byId(text) })),
  screeningRetentionDays: z.number().nullable(),
  recents: byId(objects),
  reviewLocks: byId(objects),
  installationId: textOrNull,
  recentEntities: byId(z.unknown()),
  openEntities: byId(z.looseObject({ openIds: texts, activeId: textOrNull, meta: byId(z.looseObject({})) })),
  workspaces: byId(z.looseObject({ tabs: z.array(z.looseObject({ id: text, kind: text })), activeTabId: textOrNull })),
  profileStats: byId(z.looseObject({ records: z.number(), entityIds: z.array(z.unknown()) })),
  batches: byId(z.array(z.looseObject({ id: text, profileId: text }))),
  fingerprintAxes: byId(z.unknown()),
  tableColumnsHidden: byId(z.unknown()),
  tableColumnWidths: byId(z.unknown()),
  tableColumnOrder: byId(z.unknown()),
  tableAddedColumns: byId(z.unknown()),
  applyFilterToDiagrams: byId(z.unknown()),
  gqlSavedQueries: byId(objects),
  gqlHistory: byId(objects),
  gqlVarsHeightPct: z.number(),
  diagramHeights: z.unknown(),
  lastDialogFolder: z.unknown(),
  windowBounds: z
    .looseObject({
      x: z.number().optional(),
      y: z.number().optional(),
      width: z.number(),
      height: z.number(),
      isMaximized: z.boolean(),
    })
    .nullable(),
  mcpEnabled: z.boolean(),
  mcpPort: z.number(),
};
