import { z } from 'zod';
import { sendRendererCommand } from '../command-bus.ts';
import { defineTool } from '../framework.ts';
import { jsonResult } from '../results.ts';

const getCurrentPage = defineTool({
  name: 'vandrel_amblet_get_current_page',
  title: 'Get the current Amblet page',
  description: 'Tells what the user sees: the page, its tabs and what is chosen on it.',
  input: z.object({}),
  run: async () => jsonResult(await sendRendererCommand('ui.getState', {})),
});

export const uiTools = [getCurrentPage];
