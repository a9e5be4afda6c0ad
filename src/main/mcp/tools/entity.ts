import type { Tool } from '../framework.ts';

export const entityTools: Tool[] = [];
