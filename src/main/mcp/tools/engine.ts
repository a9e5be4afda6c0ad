import type { Tool } from '../framework.ts';

export const engineTools: Tool[] = [];
