/*
 * Keeps the saved column mappings of one schema key in the query cache and gives the templates
 * menu its items and its actions. Applying a template merges it into the current mapping and hands
 * the result to onMapping, since the mapping itself belongs to the caller. Saving and deleting go
 * over the bridge first and are then patched into the cached list, so the menu follows without
 * another fetch.
 */
import { skipToken, useQuery, useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent } from 'react';
import { templateForColumns } from '../../../../../shared/auto-map.ts';
import type { ColumnMapping } from '../../../../../shared/ipc-contracts/common.ts';
import type { MappingTemplate } from '../../../../../shared/ipc-contracts/preferences.ts';
import type { TemplatesBlock } from '../../../../components/mapping-table/TemplatesMenu.tsx';
import { vandrelBridge } from '../../../../lib/bridge.ts';
import { EACH_VISIT } from '../../../../lib/query-options.ts';
import { isTemplateApplied, mappedFields, withTemplate } from './column-mapping.ts';

/**
 * One array for all renders, so the default doesn't look like a new list each time.
 */
const NONE: readonly MappingTemplate[] = [];

interface TemplatesOf {
  /** Whose templates they are; without it there are none. */
  schemaKey: string | null;
  columns: readonly string[];
  offered: readonly string[];
  mapping: ColumnMapping;
  onMapping: (mapping: ColumnMapping) => void;
  /** Applies the one that was made for such a file, as soon as the templates are there. */
  appliesFitting: boolean;
}

export function useMappingTemplates(of: TemplatesOf): TemplatesBlock | undefined {
  const { schemaKey, columns, offered, mapping, onMapping, appliesFitting } = of;
  const queryClient = useQueryClient();
  const queryKey = ['mapping-templates', schemaKey];
  // Without a schema key skipToken keeps the query from running, so isFetchedAfterMount stays
  // false and nothing is applied by itself.
  const { data: templates = NONE, isFetchedAfterMount } = useQuery({
    queryKey,
    queryFn: schemaKey === null ? skipToken : () => vandrelBridge().templates.list(schemaKey),
    ...EACH_VISIT,
  });
  const change = (next: (list: readonly MappingTemplate[]) => readonly MappingTemplate[]) =>
    queryClient.setQueryData(queryKey, (list: readonly MappingTemplate[] = NONE) => next(list));
  const apply = (template: MappingTemplate) =>
    onMapping(withTemplate(mapping, template.columnMapping, { columns, offered }));

  // An effect event sees the latest templates, columns and mapping without being run again by
  // them. As dependencies of the effect, they would apply the template anew after each edit and
  // undo what the user had changed.
  const applyFitting = useEffectEvent(() => {
    const fitting = appliesFitting && templateForColumns(templates, columns);
    if (fitting) apply(fitting);
  });
  // Waits for the fetch of this visit, as a list cached by an earlier one may be outdated.
  useEffect(() => {
    if (isFetchedAfterMount) applyFitting();
  }, [isFetchedAfterMount]);

  // Comes after the hooks, which have to run in the same order on each render.
  if (schemaKey === null) return undefined;
  return {
    items: templates.map(({ id, name, columnMapping }) => ({
      id,
      name,
      fields: mappedFields(columnMapping).length,
      applied: isTemplateApplied(mapping, columnMapping, columns),
    })),
    mapped: mappedFields(mapping).length,
    // The ids come from the items above, made of this same list, hence the assertion.
    onApply: (id) => apply(templates.find((template) => template.id === id)!),
    async onDelete(id) {
      try {
        await vandrelBridge().templates.remove(id);
        // Reached only when the bridge has deleted it; after a failure the template stays in the
        // menu.
        change((list) => list.filter((template) => template.id !== id));
      } catch (error) {
        console.error('[mapping] failed to delete a template', error);
      }
    },
    async onSave(name) {
      const saved = await vandrelBridge().templates.save({ name, useCaseId: schemaKey, columnMapping: mapping });
      change((list) => {
        // A known id is replaced in its place, a new one goes to the end. Both ways make a new
        // array, because cached data must not be changed in place.
        const at = list.findIndex(({ id }) => id === saved.id);
        return at < 0 ? [...list, saved] : list.with(at, saved);
      });
    },
  };
}
