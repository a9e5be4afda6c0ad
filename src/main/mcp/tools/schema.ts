import type { Tool } from '../framework.ts';

export const schemaTools: Tool[] = [];
