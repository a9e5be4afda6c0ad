/*
 * Lists, saves and removes templates through persistence.
 */
import { persistence } from '../persistence/index.ts';
import type { Registry } from './registry.ts';

export function registerTemplateHandlers({ handle }: Registry): void {
  handle('templates.list', persistence.listTemplates);
  handle('templates.save', (draft) => {
    // The id comes after the spread, so a draft with an undefined id still gets a fresh one.
    const template = { ...draft, id: draft.id ?? crypto.randomUUID() };
    persistence.saveTemplate(template);
    return template;
  });
  handle('templates.remove', ({ id }) => persistence.removeTemplate(id));
}
