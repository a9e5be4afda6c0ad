/**
 * The diagrams of an entity, as agents name them, and which of their attributes can be chosen. Pickers and agents list them
 * in this order.
 */
export const ENTITY_DIAGRAM_ATTRIBUTES = {
  overview: ['groupBy'],
  detailed: ['colorBy'],
  chord: ['groupBy'],
  matrix: ['groupBy'],
  ruleStats: [],
  attributeFlow: [],
  completeness: ['groupBy'],
  fingerprint: ['fingerprintAxes'],
  timeline: ['groupBy'],
  map: ['colorBy'],
} as const satisfies { [mode: string]: readonly ('groupBy' | 'colorBy' | 'fingerprintAxes')[] };

export type EntityDiagramMode = keyof typeof ENTITY_DIAGRAM_ATTRIBUTES;
export const ENTITY_DIAGRAM_MODES = Object.keys(ENTITY_DIAGRAM_ATTRIBUTES) as EntityDiagramMode[];

/** Whether the attribute decides how the diagram looks. */
export function hasDiagramAttribute(mode: EntityDiagramMode, attribute: 'groupBy' | 'colorBy'): boolean {
  return (ENTITY_DIAGRAM_ATTRIBUTES[mode] as readonly string[]).includes(attribute);
}

/** Whether it can be had as a picture, by users and agents. */
export const hasDiagramPicture = (mode: EntityDiagramMode) => mode !== 'map';

/** The views of a comparison of two entities, in the same order. */
export const COMPARE_MODES = ['golden', 'attributes', 'consistency'] as const;
export type CompareMode = (typeof COMPARE_MODES)[number];

/** The ways to draw how datasets overlap. */
export const OVERLAP_MODES = ['venn', 'upset'] as const;
export type OverlapMode = (typeof OVERLAP_MODES)[number];
