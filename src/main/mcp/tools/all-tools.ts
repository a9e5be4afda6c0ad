import type { Tool } from '../framework.ts';
import { batchSearchTools } from './batch-search.ts';
import { batchTools } from './batches.ts';
import { diagramTools } from './diagrams.ts';
import { engineTools } from './engine.ts';
import { entityTools } from './entity.ts';
import { exportTools } from './export.ts';
import { importTools } from './import.ts';
import { optionsTools } from './options.ts';
import { overlapTools } from './overlap.ts';
import { profileTools } from './profiles.ts';
import { recordTools } from './records.ts';
import { reviewTools } from './review.ts';
import { ruleTools } from './rules.ts';
import { schemaTools } from './schema.ts';
import { screeningListTools } from './screening-lists.ts';
import { searchTools } from './search.ts';
import { uiTools } from './ui.ts';

/** Every tool, in the order in which agents read them. */
export const allTools: readonly Tool[] = [
  ...profileTools,
  ...engineTools,
  ...schemaTools,
  ...optionsTools,
  ...ruleTools,
  ...searchTools,
  ...batchSearchTools,
  ...screeningListTools,
  ...entityTools,
  ...overlapTools,
  ...batchTools,
  ...importTools,
  ...recordTools,
  ...exportTools,
  ...reviewTools,
  ...diagramTools,
  ...uiTools,
];
