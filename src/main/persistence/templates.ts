import type { MappingTemplate } from '../../shared/ipc-contracts/preferences.ts';
import type { SettingsStore } from '../store.ts';
import { upsertById } from './entries.ts';

/** How the columns of files were mapped. A template belongs to a use case, or to an external connection. */
export const templateSettings = (store: () => SettingsStore) => {
  const all = () => store().get('mappingTemplates');
  return {
    listTemplates: (schemaKey: string) => all().filter((template) => template.useCaseId === schemaKey),
    saveTemplate: (template: MappingTemplate) => store().set('mappingTemplates', upsertById(all(), template)),
    removeTemplate: (id: string) =>
      store().set(
        'mappingTemplates',
        all().filter((template) => template.id !== id),
      ),
  };
};
