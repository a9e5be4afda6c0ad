import { EngineError } from '../engine.ts';

export interface CommandLine {
  port: number;
  configFile: string;
  dataDir: string;
  /** Live records of all other local profiles: they count towards the same limit. */
  otherRecords: number;
  referenceLists: string;
}

export function readCommandLine(args: readonly string[], environment: NodeJS.ProcessEnv): CommandLine {
  const [port, configFile, dataDir, otherRecords] = args;
  if (args.length !== 4 || !configFile || !dataDir)
    throw new EngineError(`four arguments are needed, not ${args.length}`);
  const referenceLists = environment.ROROVOZ_LOCAL_PATH;
  if (!referenceLists) throw new EngineError('ROROVOZ_LOCAL_PATH, the folder of the reference lists, is not set');
  return {
    port: wholeNumber(port, 1, 65_535, 'PORT must be a number from 1 to 65535'),
    configFile,
    dataDir,
    otherRecords: wholeNumber(otherRecords, 0, Number.MAX_SAFE_INTEGER, 'OTHERS must be a whole number'),
    referenceLists,
  };
}

function wholeNumber(text = '', min: number, max: number, rule: string): number {
  const number = /^\d+$/.test(text) ? Number(text) : Number.NaN;
  if (number >= min && number <= max) return number;
  throw new EngineError(`${rule}, not ${JSON.stringify(text)}`);
}
