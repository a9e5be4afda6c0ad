/*
 * Has an agent export over MCP from two sources in turn: first a cloud profile, then a local one
 * that is created and filled halfway through. The order matters, because the later exports read
 * whichever profile is active. Most answers are CSV text that is split into lines, so the expected
 * counts include the header.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { Agent } from '../agent.ts';
import { startCloudProgram } from './cloud-program.ts';
import { endpointOf } from './steps.ts';

it('exports for agents what a cloud instance holds, and then the engine here', async () => {
  const { program, service, close } = await startCloudProgram();
  try {
    const agent = await Agent.connect(await endpointOf(program));
    const heard: (string | undefined)[] = [];
    const onprogress = ({ message }: { message?: string }) => heard.push(message);
    const texts = async (tool: string, args: object) =>
      (await agent.call(`vandrel_amblet_export_${tool}`, { ...args }, { onprogress })).texts;
    const lines = async (tool: string, args = {}) => (await texts(tool, { format: 'csv', ...args }))[0]!.split('\n');

    // Planned before the export, so that the first progress message is the one about the queue.
    service.analytics.planNext(['QUEUED']);
    const [all, note] = await texts('datasets', { limit: 3 });
    expect(all!.split('\n')).toEqual([
      expect.stringMatching(/^entity,id,source,/),
      ...Array(3).fill(expect.any(String)),
    ]);
    expect(note).toBe('Stopped at the 3-record limit.');
    expect(heard[0]).toBe('The query is queued.');

    const savePath = join(program.userData, 'shared.csv');
    const datasetIds = ['support', 'newsletter'];
    // With a savePath the rows go to the file, and a single text is left as the answer.
    expect(await texts('matched_entities', { format: 'csv', datasetIds, savePath })).toHaveLength(1);
    const matched = readFileSync(savePath, 'utf8').split('\n').slice(1);
    expect(matched).toEqual(
      matched.map(() => expect.stringMatching(/,(strong|moderate|weak),\d,"newsletter \| support"$/)),
    );
    // The overlap has to agree with the number of rows in the file just saved.
    expect(await lines('overlap')).toContain(`newsletter ∩ support,2,${matched.length}`);

    await agent.json('vandrel_amblet_create_profile', { name: 'Customers', schema: 'person' });
    const filePath = join(program.userData, 'people.csv');
    writeFileSync(filePath, 'firstName,lastName,phone,city\nAnna,Berg,040 5550142,Kiel\nOtto,Berg,040 5550142,Kiel\n');
    const { entityIds } = await agent.json('vandrel_amblet_import_file', { filePath });
    // The header and one record.
    expect(await lines('records', { entityId: entityIds[0] })).toHaveLength(2);
    // Anna and Otto differ in their first names only, hence three shared attributes. The string is
    // read as a pattern, so its bars are escaped.
    expect(await lines('related', { entityId: entityIds[0] })).toEqual([
      'id,entity,records,sharedCount,sharedAttributes',
      expect.stringMatching(`^${entityIds[1]},Otto Berg.*,1,3,"Last Name \\| Phone \\| City"$`),
    ]);
    expect(await lines('search', { params: { lastName: 'berg' } })).toHaveLength(3);
    // Both Bergs match, but a page takes one, so the second text tells how many there are.
    const [, rest] = await texts('search', { params: { lastName: 'berg' }, pageSize: 1 });
    expect(rest).toBe('Page 1: 1 of 2 entities.');
  } finally {
    await close();
  }
});
