/*
 * Checks the pure functions that turn one workspace state into the next. Most cases are written as
 * short texts: workspace() reads such a text into a state, the function under test runs on it, and
 * shown() writes the result back for comparison. Order and active tab are thus checked together,
 * while pinning and unchanged states are checked on the objects themselves.
 */
import { describe, expect, it } from 'vitest';
import type { WorkspaceState, WorkspaceTab } from '../../../shared/ipc-contracts/workspace.ts';
import {
  applyEntityRewrites,
  closeTab,
  entityTabId,
  openEntities,
  openSingleton,
  openTab,
  setEntityMeta,
} from './workspace-state.ts';

/** Entities in capitals, the active one marked: "A B* C". */
function workspace(text: string): WorkspaceState {
  const words = text.split(' ').filter((word) => word !== '');
  // The position serves as the opening time, so tabs further left are older. That decides which
  // one stays when two come to the same entity.
  const tabs = words.map((word, at): WorkspaceTab => {
    const entityId = word.replace('*', '');
    return { id: entityTabId(entityId), kind: 'entity', openedAt: at, entityId };
  });
  // Without a star findIndex gives -1, no tab is found there, and the active id is null.
  return { tabs, activeTabId: tabs[words.findIndex((word) => word.endsWith('*'))]?.id ?? null };
}
const shown = ({ tabs, activeTabId }: WorkspaceState) =>
  tabs.map(({ id }) => id.replace('entity:', '') + (id === activeTabId ? '*' : '')).join(' ');

const explore = (id: string, preview?: boolean): WorkspaceTab => ({
  id,
  kind: 'explore',
  openedAt: 1,
  ...(preview && { preview }),
});
const data = (preview?: boolean): WorkspaceTab => ({
  id: 'data',
  kind: 'data',
  openedAt: 1,
  useCaseId: 'person',
  ...(preview && { preview }),
});

// Ten tabs fit. In the third case K makes eleven; A is spared as the active one, so B goes. In the
// last all eleven are asked for and so spared: A goes from the front, and as the first asked is
// gone, the last tab becomes active.
it.each([
  ['opens each once and shows the first', 'X*', ['A', 'B', 'A'], 'X A* B'],
  ['shows an open one', 'A B*', ['A', 'B'], 'A* B'],
  ['drops the oldest tab but the active one', 'A* B C D E F G H I J', ['K'], 'A C D E F G H I J K*'],
  ['keeps an open tab active when more are asked for than fit', '', [...'ABCDEFGHIJK'], 'B C D E F G H I J K*'],
])('open entities: %s', (_case, before, asked, after) => {
  expect(shown(openEntities(workspace(before), asked, { useCaseId: undefined, now: 9 }))).toBe(after);
});

it('drops no tab in which something is under way, as long as there are others', () => {
  // Everything but C is at work, so C goes first though A and B are older. With C gone no idle tab
  // is left, and the next one over the limit costs A.
  const isAtWork = (tabId: string) => tabId !== entityTabId('C');
  const next = openTab(workspace('A B C D E F G H I J*'), explore('K'), isAtWork);
  expect(shown(next)).toBe('A B D E F G H I J K*');
  expect(shown(openTab(next, explore('L'), isAtWork))).toBe('B D E F G H I J K L*');
});

it('replaces the last preview by the next one and keeps what was pinned', () => {
  let state = openTab(workspace(''), explore('pinned'));
  state = openTab(state, explore('looked at', true));
  state = openSingleton(state, data(true));
  expect(shown(state)).toBe('pinned data*');
  // Opening to stay pins the open preview; the later preview of the same kind must not undo that.
  state = openSingleton(state, data());
  expect(state.tabs[1]).toMatchObject({ preview: false });
  state = openSingleton(state, data(true));
  expect(state.tabs[1]).toMatchObject({ preview: false });
});

it.each([
  ['the right neighbour follows', 'A B* C', 'B', 'A C*'],
  ['the left one when it was the last', 'A B*', 'B', 'A*'],
  ['another tab stays', 'A* B', 'B', 'A*'],
  ['nothing is left', 'A*', 'A', ''],
  ['unknown', 'A*', 'Z', 'A*'],
])('close: %s', (_case, before, closed, after) => {
  expect(shown(closeTab(workspace(before), entityTabId(closed)))).toBe(after);
});

describe('after changes of the engine', () => {
  // In the second case A becomes B at the place of A, because A was opened before the old B. In
  // the fourth, the step from B to C also moves the target already noted for A.
  it.each([
    ['a merged entity is followed', 'A* B', [{ from: ['A'], to: 'Z' }], 'Z* B'],
    ['two tabs of one entity become one', 'X A* Y B', [{ from: ['A'], to: 'B' }], 'X B* Y'],
    ['a split entity closes', 'A B* C', [{ from: ['B'], to: null }], 'A C*'],
    [
      'an entity that merges on is followed to the last',
      'A* X',
      [
        { from: ['A'], to: 'B' },
        { from: ['B'], to: 'C' },
      ],
      'C* X',
    ],
    [
      'the last rewrite counts',
      'A*',
      [
        { from: ['A'], to: 'B' },
        { from: ['A'], to: null },
      ],
      '',
    ],
  ])('%s', (_case, before, rewrites, after) => {
    expect(shown(applyEntityRewrites(workspace(before), rewrites))).toBe(after);
  });

  it('leaves the state alone when nothing is concerned', () => {
    const state = workspace('A*');
    // The same object has to come back, not an equal copy. Empty meta falls back to the tab's own
    // values, so nothing differs.
    expect(applyEntityRewrites(state, [{ from: ['Q'], to: 'R' }])).toBe(state);
    expect(setEntityMeta(state, 'A', {})).toBe(state);
  });
});
