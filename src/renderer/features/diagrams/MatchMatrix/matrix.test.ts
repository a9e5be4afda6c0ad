/*
 * Checks the matrix model on a handful of records, the size of the drawing around the counts where
 * it starts to grow, and the joining of neighbouring cells.
 */
import { expect, it } from 'vitest';
import { getUseCaseConfig } from '../../../../shared/use-cases.ts';
import { cellsPath, matrixGeometry } from './matrix-geometry.ts';
import { buildMatchMatrixModel, countAt } from './matrix-model.ts';

const config = getUseCaseConfig('person');

it('counts the rules between two records in both of their cells', () => {
  const records = [
    { id: 'b', source: 'web' },
    { id: 'c', source: '' },
    { id: 'a', source: 'web' },
    { id: 'd', source: 'crm' },
  ];
  // Mail, phone and name link a and b: direction does not matter, and the repeated mail counts
  // once. The links of a to itself and to an id without a record are dropped.
  const edges = ['a:b:mail', 'b:a:phone', 'a:b:mail', 'a:b:name', 'd:a:mail', 'a:a:mail', 'a:gone:mail'];
  const model = buildMatchMatrixModel({ records, edges }, 'source', config, '(unknown)');
  expect(model.records.map(({ id }) => id).join('')).toBe('abdc');
  expect(model.blocks.map(({ label, start, end }) => `${label} ${start}-${end}`)).toEqual([
    'web 0-1',
    'crm 2-2',
    '(unknown) 3-3',
  ]);
  expect(model.maxCount).toBe(3);
  expect([countAt(model, 0, 1), countAt(model, 1, 0), countAt(model, 0, 2), countAt(model, 1, 2)]).toEqual([
    3, 3, 1, 0,
  ]);
  expect(model.rows.map((row) => row.map(({ column }) => column).join(''))).toEqual(['012', '01', '02', '3']);
  expect(buildMatchMatrixModel({ records, edges: [] }, 'source', config, '').maxCount).toBe(1);
});

// The grid outgrows the legend's 176 at 14 records (14 * 13 = 182), and the usual width at 66 (120
// + 858 + 124 = 1102).
it.each([
  [13, 1100, 308],
  [14, 1100, 314],
  [65, 1100, 977],
  [66, 1102, 990],
])('gives %i records a drawing of %i by %i', (count, width, height) => {
  expect(matrixGeometry(count)).toMatchObject({ width, height });
});

it('draws neighbouring cells of a large matrix as one mark', () => {
  const cells = [{ row: 0, columns: [0, 1, 2, 5] }];
  const marks = (count: number) => cellsPath(cells, count).match(/M/g)?.length;
  // At 150 each cell keeps its gap; at 151, columns 0 to 2 merge and 5 stays alone.
  expect([marks(150), marks(151)]).toEqual([4, 2]);
});
