/*
 * Runs the register functions of the areas against one registry, after which a page's call is
 * found by its name. Each function only adds handlers; none of them answers anything yet. A new
 * area needs its import and its line in the list below. The functions take handle out of the
 * registry by destructuring, so it has to work detached from its object.
 */
import { registerAnalyticsHandlers } from './analytics.ts';
import { registerAppInfoHandlers } from './app-info.ts';
import { registerApplyFilterToDiagramsHandlers } from './apply-filter-to-diagrams.ts';
import { registerAssemblyHandlers } from './assembly.ts';
import { registerClipboardHandlers } from './clipboard.ts';
import { registerDiagramHeightsHandlers } from './diagram-heights.ts';
import { registerFingerprintAxesHandlers } from './fingerprint-axes.ts';
import { registerGraphQLConsoleHandlers } from './graphql-console.ts';
import { registerLegalHandlers } from './legal.ts';
import { registerLocaleHandlers } from './locale.ts';
import { registerNotYet } from './not-yet.ts';
import { registerOpenEntitiesHandlers } from './open-entities.ts';
import { registerProfileHandlers } from './profiles.ts';
import { registerRecentEntityHandlers } from './recent-entity.ts';
import { registerRecentsHandlers } from './recents.ts';
import type { Registry } from './registry.ts';
import { registerReviewHandlers } from './review.ts';
import { registerRuntimeHandlers } from './runtime.ts';
import { registerTableColumnsHandlers } from './table-columns.ts';
import { registerTemplateHandlers } from './templates.ts';
import { registerThemeHandlers } from './theme.ts';
import { registerUseCaseRulesHandlers } from './use-case-rules.ts';
import { registerWorkspacesHandlers } from './workspaces.ts';

/** Called once, before any window opens: a page's first call finds its handler. */
export function registerAllIpcHandlers(registry: Registry): void {
  // The order of these lines does not decide which handler wins: a second handler for the same
  // name throws instead of replacing the first. Such a throw also ends the registration there,
  // leaving the later areas without handlers.
  registerProfileHandlers(registry);
  registerRuntimeHandlers(registry);
  registerThemeHandlers(registry);
  registerLocaleHandlers(registry);
  registerTemplateHandlers(registry);
  registerRecentsHandlers(registry);
  registerReviewHandlers(registry);
  registerRecentEntityHandlers(registry);
  registerOpenEntitiesHandlers(registry);
  registerWorkspacesHandlers(registry);
  registerClipboardHandlers(registry);
  registerFingerprintAxesHandlers(registry);
  registerTableColumnsHandlers(registry);
  registerApplyFilterToDiagramsHandlers(registry);
  registerDiagramHeightsHandlers(registry);
  registerGraphQLConsoleHandlers(registry);
  registerUseCaseRulesHandlers(registry);
  registerLegalHandlers(registry);
  registerAppInfoHandlers(registry);
  registerAnalyticsHandlers(registry);
  registerAssemblyHandlers(registry);
  // Claims the names of the external.datasets calls. Handlers for the same names cannot join this
  // registry while those entries exist.
  registerNotYet(registry);
}
