import type { Tool } from '../framework.ts';

export const screeningListTools: Tool[] = [];
