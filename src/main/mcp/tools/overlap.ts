import type { Tool } from '../framework.ts';

export const overlapTools: Tool[] = [];
