import type { GoldenRecord } from '../../../shared/golden-record.ts';
import type { Entity } from '../../../shared/record-fields.ts';
import type { SchemaConfig } from '../../../shared/use-cases.ts';

/** A field by which diagrams group or colour the records, and how the user chooses another. */
export interface AttributeChoice {
  value: string;
  onChange: (fieldId: string) => void;
  options: { id: string; label: string; hint?: string }[];
}

/** What the card hands to every diagram; each takes what it draws. */
export interface DiagramInput {
  /** As it is to be drawn: the filter of the records table may have taken records out. */
  entity: Entity;
  config: SchemaConfig;
  grouping: AttributeChoice;
  coloring: AttributeChoice;
  /** Whether cliques are drawn as one shape each; null leaves it to the diagram. */
  cliques: { isGrouped: boolean | null; onChange: (isGrouped: boolean) => void };
  /** Where records are to lie by other links than those drawn: those under review come and go. */
  layoutEdges?: readonly string[] | undefined;
  /** Of all records, whatever the filter. */
  golden: GoldenRecord;
  sources: readonly string[];
}
