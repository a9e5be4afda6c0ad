/*
 * Guards the channel table against unnoticed changes: it counts `members` by namespace and kind
 * and compares the result with the numbers kept here. Whoever adds or removes a member has to
 * adjust its row in `COUNTS` and the total at the end.
 */
import { expect, it } from 'vitest';
import { channelOf } from './bridge/channel-names.ts';
import { members } from './channels.ts';

// [requests, events, one-way and local members]
const COUNTS: Record<string, [number, number, number]> = {
  profiles: [5, 2, 0],
  runtime: [3, 1, 0],
  theme: [2, 0, 0],
  locale: [3, 0, 0],
  autoHideUI: [2, 0, 0],
  analyticsDisabled: [2, 0, 0],
  demoMode: [2, 0, 0],
  auth: [4, 1, 0],
  saas: [30, 0, 0],
  external: [28, 3, 0],
  recents: [4, 0, 0],
  review: [4, 0, 0],
  recentEntity: [3, 0, 0],
  openEntities: [2, 0, 0],
  workspaces: [2, 0, 0],
  fs: [8, 0, 1],
  dataExport: [3, 1, 0],
  batchSearch: [8, 1, 0],
  screeningLists: [15, 0, 0],
  templates: [3, 0, 0],
  profileStats: [2, 0, 0],
  batches: [10, 0, 0],
  entityStream: [0, 1, 0],
  fingerprintAxes: [2, 0, 0],
  tableColumns: [2, 0, 0],
  tableColumnWidths: [2, 0, 0],
  tableColumnOrder: [2, 0, 0],
  tableAddedColumns: [2, 0, 0],
  applyFilterToDiagrams: [2, 0, 0],
  useCaseRules: [2, 0, 0],
  legal: [1, 0, 0],
  releaseLog: [5, 0, 0],
  app: [2, 0, 0],
  gqlConsole: [10, 0, 0],
  diagramHeights: [2, 0, 0],
  clipboard: [1, 0, 0],
  sampleData: [3, 0, 0],
  analytics: [1, 0, 0],
  updates: [3, 1, 0],
  mcp: [5, 2, 0],
  assembly: [1, 1, 0],
  tools: [3, 1, 0],
  reviewAssessor: [3, 1, 0],
  searchAssistant: [3, 1, 0],
  mcpCommand: [0, 1, 1],
};

it('holds every call and event of the bridge, each under a name of its own', () => {
  const counts: typeof COUNTS = {};
  for (const [name, { kind }] of members) {
    // Nested members count under their first part: "saas.attached.add" goes to "saas".
    const namespace = name.split('.')[0] as string;
    counts[namespace] ??= [0, 0, 0];
    counts[namespace][kind === 'request' ? 0 : kind === 'event' ? 1 : 2]++;
  }
  // Comparing entries makes the order matter too, so the rows of `COUNTS` must follow the order in
  // `channels`.
  expect(Object.entries(counts)).toEqual(Object.entries(COUNTS));
  // 222 is the sum of all counts above. Two members with the same channel name would make the set
  // smaller.
  expect(new Set([...members.keys()].map(channelOf)).size).toBe(222);
});
