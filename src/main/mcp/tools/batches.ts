import type { Tool } from '../framework.ts';

export const batchTools: Tool[] = [];
