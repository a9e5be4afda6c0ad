// Windows starts nothing but real executables: there a copy of Node.js runs the engine's modules that lie beside it.
import { execFileSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { copyFile, link, mkdtemp, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { NtExecutable, NtExecutableResource } from 'resedit';
import { nodeOptions } from './node-options.ts';

/** Where Node.js looks for a program of its own, and the switch that makes it look. */
const RESOURCE = { type: 10, id: 'NODE_SEA_BLOB', lang: 1033, codepage: 1200 };
const SWITCH = 'NODE_SEA_FUSE_fce680ab2cc467b6e072b8b5df1996b2:';

/**
 * `startFile` is a CommonJS module in `folder`. What changes in the engine is in the modules, so that the executables
 * are made once for each version of Node.js and its options.
 */
export async function buildWindowsExecutables(folder: string, startFile: string, node = process.execPath) {
  const [person, company, madeOf] = ['vandrel-person.exe', 'vandrel-company.exe', 'vandrel-node.txt'].map((name) =>
    join(folder, name),
  ) as [string, string, string];
  const program = `require('node:module').createRequire(process.execPath)('./${startFile}');`;
  const parts = `${[process.version, ...nodeOptions].join(' ')}\n${program}\n`;
  const isCurrent = (await readFile(madeOf, 'utf8').catch(() => null)) === parts;
  // Virus scanners take such files away: what is missing is made again, beside an engine that runs.
  if (!isCurrent || !existsSync(person)) {
    const draft = `${person}.${process.pid}.new`;
    try {
      await writeFile(draft, withProgram(await readFile(node), await prepare(program)));
      await rename(draft, person);
    } finally {
      await rm(draft, { force: true });
    }
  }
  if (!isCurrent || !existsSync(company)) {
    await rm(company, { force: true });
    // The same file under both names, where the disk can do that.
    await link(person, company).catch(() => copyFile(person, company));
  }
  await writeFile(madeOf, parts);
}

/** The program in the form in which Node.js keeps it in a resource. */
async function prepare(program: string): Promise<Buffer> {
  const folder = await mkdtemp(join(tmpdir(), 'vandrel-engine-'));
  try {
    const [main, config, output] = ['main.cjs', 'config.json', 'program'].map((name) => join(folder, name)) as [
      string,
      string,
      string,
    ];
    await writeFile(main, program);
    await writeFile(
      config,
      JSON.stringify({ main, output, execArgv: nodeOptions, disableExperimentalSEAWarning: true }),
    );
    execFileSync(process.execPath, ['--experimental-sea-config', config], { stdio: 'pipe' });
    return await readFile(output);
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
}

function withProgram(node: Buffer, program: Buffer): Buffer {
  // The signature of its makers doesn't hold for a changed file, and is left out.
  const executable = NtExecutable.from(node, { ignoreCert: true });
  const resources = NtExecutableResource.from(executable);
  resources.entries.push({ ...RESOURCE, bin: new Uint8Array(program).buffer });
  resources.outputResource(executable);
  const result = Buffer.from(executable.generate());
  const place = result.indexOf(`${SWITCH}0`);
  if (place === -1) throw new Error('this Node.js takes no program of its own');
  result.write('1', place + SWITCH.length);
  return result;
}
