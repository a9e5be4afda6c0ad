import type { Tool } from '../framework.ts';

export const optionsTools: Tool[] = [];
