import type { Tool } from '../framework.ts';

export const searchTools: Tool[] = [];
