/*
 * Takes an agent through a whole piece of work while the window is minimised: importing,
 * searching, drawing diagrams and deciding a review case. The pictures are the hard part, as a
 * hidden page may not be painted, so the map is judged by its colours and the other diagrams by
 * whether an image comes back. The review comes last because it splits the entity on which the
 * earlier steps rely.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, expect, it, vi } from 'vitest';
import { Agent } from '../agent.ts';
import { PATIENCE_MS } from '../patience.ts';
import { Program } from './program.ts';
import { endpointOf } from './steps.ts';

let program: Program | undefined;
afterEach(() => program?.remove());

// The two who share a phone are joined; the third has a namesake in the file that is screened.
const PEOPLE = `firstName,lastName,email,phone,city,latitude,longitude
Anna,Berg,anna.berg@example.org,+49 431 5550142,Kiel,54.32,10.13
Anna,Berg,anna.berg@example.org,+49 431 5550142,Kiel,54.33,10.14
Otto,Kahn,otto@kahn.example,+49 40 7712345,Hamburg,53.55,9.99
`;

it('does what an agent asks while the window is minimised', async () => {
  program = await Program.start();
  const { userData } = program;
  const endpoint = await endpointOf(program);
  const evaluate = await program.minimise();
  // Without this the test could pass with a window that is still visible.
  expect(await evaluate('document.visibilityState')).toBe('hidden');

  const agent = await Agent.connect(endpoint);
  const tool = (name: string, args: object) => agent.json(`vandrel_amblet_${name}`, { ...args });
  const picture = async (name: string, args: object) => {
    const { images, texts } = await agent.call(`vandrel_amblet_${name}`, { ...args });
    // An answer without an image becomes an error with the tool's own text, which also makes
    // vi.waitFor below try again.
    if (!images[0]) throw new Error(texts.join('\n'));
    return images[0];
  };
  const open = (args: object) => tool('navigate', args);

  const filePath = join(userData, 'people.csv');
  writeFileSync(filePath, PEOPLE);
  await tool('create_profile', { name: 'Customers', schema: 'person' });
  expect(await tool('import_file', { filePath })).toMatchObject({ recordsAdded: 3, duplicateGroups: 1 });
  const { entities } = await tool('search', { params: { lastName: 'Berg' } });
  const entityId = entities[0].id;
  const { records } = await tool('get_entity', { entityId });
  expect(records).toHaveLength(2);
  expect((await tool('batch_search', { filePath })).rows).toHaveLength(3);

  await open({ page: 'entity', entityId, diagramMode: 'map' });
  const coloursOfMap = async () => {
    const window = await picture('screenshot', { scope: 'window' });
    // The function is sent to the page as source text, so it can use nothing from this module;
    // both arguments are written into the call.
    return evaluate(`(${countColours})('${window.toString('base64')}', '.maplibregl-canvas')`);
  };
  // An empty canvas has hardly more than one colour, while a drawn map has many. Tiles and markers
  // may come late, so it looks once a second.
  await expect.poll(coloursOfMap, { interval: 1000 }).toBeGreaterThan(10);

  const { entities: others } = await tool('search', { params: { lastName: 'Kahn' } });
  const sides = { entityId, compareWithEntityId: others[0].id };
  const views: [page: string, args: object, tool: string][] = [
    ['entity', { entityId, diagramMode: 'chord' }, 'export_entity_diagram'],
    ['compare', { ...sides, diagramMode: 'attributes' }, 'export_compare_diagram'],
    ['datasets', { diagramMode: 'upset' }, 'export_overlap_diagram'],
  ];
  // The same arguments open the page and name the diagram to export, so the export asks for just
  // what should be in front.
  for (const [page, args, exporting] of views) {
    await open({ page, ...args });
    await vi.waitFor(() => picture(exporting, args), PATIENCE_MS);
  }

  const { caseId } = await tool('create_review_case', { entityId });
  await tool('claim_review_case', { caseId });
  const [a, b] = records.map(({ id }: { id: string }) => id);
  // The verdict says that the two records don't belong together. Afterwards the entity that holds
  // record a should have one record instead of two, which may take a moment.
  const decision = { caseId, verdicts: [{ a, b, keep: false }], reason: 'Mother and daughter.' };
  expect(await tool('resolve_review_case', decision)).toMatchObject({ triggered: true });
  await expect.poll(async () => (await tool('get_entity_by_record', { recordId: a })).recordCount).toBe(1);
});

/** Runs in the page: how many colours the picture of the window has where the element lies. */
async function countColours(png: string, selector: string): Promise<number> {
  const bitmap = await createImageBitmap(await (await fetch(`data:image/png;base64,${png}`)).blob());
  // Pixels of the picture for each CSS pixel: a picture 2400 wide of a body 1200 wide gives 2.
  const scale = bitmap.width / document.body.clientWidth;
  const { x, y, width, height } = document.querySelector(selector)!.getBoundingClientRect();
  // Its middle: buttons lie over its edges.
  const size = [width / 2, height / 2].map((length) => Math.floor(length * scale)) as [number, number];
  const context = new OffscreenCanvas(...size).getContext('2d')!;
  // Shifts the picture so that the middle half of the element fills the canvas. With x 100, width
  // 800 and scale 2, the canvas is 800 wide and the picture starts at -600.
  context.drawImage(bitmap, -(x + width / 4) * scale, -(y + height / 4) * scale);
  // Four bytes make one pixel, so each number in the array is one colour and the set counts the
  // different ones.
  return new Set(new Uint32Array(context.getImageData(0, 0, ...size).data.buffer)).size;
}
