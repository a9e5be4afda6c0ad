import type { Entity } from '../../../shared/record-fields.ts';

/** An entity as a search answers it. */
export interface FoundEntity extends Pick<Entity, 'id' | 'records'> {
  readonly score?: number | null;
  /** How well the records that were hit match. */
  readonly hitScore?: number | null;
  /** The rules by which each record was hit. */
  readonly hits?: Readonly<Record<string, readonly string[]>> | null;
}
