import type { Tool } from '../framework.ts';

export const batchSearchTools: Tool[] = [];
