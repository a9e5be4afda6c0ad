import type { Tool } from '../framework.ts';

export const importTools: Tool[] = [];
