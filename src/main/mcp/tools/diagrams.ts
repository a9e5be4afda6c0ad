import type { Tool } from '../framework.ts';

export const diagramTools: Tool[] = [];
