import type { Tool } from '../framework.ts';

export const profileTools: Tool[] = [];
