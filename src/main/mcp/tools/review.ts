import type { Tool } from '../framework.ts';

export const reviewTools: Tool[] = [];
