import type { Tool } from '../framework.ts';

export const exportTools: Tool[] = [];
