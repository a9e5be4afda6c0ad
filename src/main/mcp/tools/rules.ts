import type { Tool } from '../framework.ts';

export const ruleTools: Tool[] = [];
