import { tellInstanceChanged } from './changed-instance.ts';
import { type InstanceTarget, instanceGraphql } from './transport.ts';

const DISASSEMBLE = `mutation AmbletExternalDisassemble($input: DisassembleInput!) {
  disassemble(input: $input) { triggered }
}`;

/** Removes records of one entity; what is left of it is resolved again. Tells whether the instance has begun to. */
export async function removeRecords(target: InstanceTarget, recordIDs: readonly string[]): Promise<boolean> {
  type Answer = { disassemble: { triggered: boolean } | null };
  const { disassemble } = await instanceGraphql<Answer>(target, DISASSEMBLE, { input: { recordIDs } });
  tellInstanceChanged();
  return disassemble?.triggered === true;
}
