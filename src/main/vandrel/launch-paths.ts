import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { UseCaseId } from '../../shared/use-cases.ts';
import { resourcesDir } from '../program-files.ts';

/** Where the engine of a use case and the files that it reads are, or would be. */
export interface LaunchPaths {
  binary: string;
  config: string;
  rorovozDir: string;
  binaryExists: boolean;
  configExists: boolean;
}

/** The rules that the engine ships for a use case. */
export function shippedConfigPath(useCase: UseCaseId): string {
  return join(resourcesDir, 'vandrel', 'configs', `${useCase}.json`);
}

export function resolveLaunchPaths(useCase: UseCaseId): LaunchPaths {
  const isWindows = process.platform === 'win32';
  const platform = isWindows || process.platform === 'darwin' ? process.platform : 'linux';
  const binary = join(resourcesDir, 'vandrel', 'bin', platform, `vandrel-${useCase}${isWindows ? '.exe' : ''}`);
  const config = shippedConfigPath(useCase);
  return {
    binary,
    config,
    rorovozDir: join(resourcesDir, 'vandrel', 'configs', 'reflists'),
    binaryExists: existsSync(binary),
    configExists: existsSync(config),
  };
}
