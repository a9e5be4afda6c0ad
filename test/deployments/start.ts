// Both deployments, to try the program with: node test/deployments/start.ts
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { buildEngine } from '../../engine/build.ts';
import { RunningEngine } from '../../engine/test/running-engine.ts';
import { CLIENT } from './deployment.ts';
import { startEngineDeployment } from './engine-deployment.ts';
import { startOlderDeployment } from './older-service.ts';

await buildEngine();
/**
 * A new folder for each start, so trials begin without data.
 */
const dataDir = mkdtempSync(join(tmpdir(), 'vandrel-deployment-'));
const engine = await RunningEngine.start({ dataDir });
const deployments = {
  'our engine': await startEngineDeployment(() => engine, { port: 4801 }),
  'an older service': await startOlderDeployment({ port: 4802 }),
  'an older service, open to all': await startOlderDeployment({ port: 4803, isOpen: true }),
};
for (const [name, { apiUrl, tokenUrl }] of Object.entries(deployments)) {
  console.log(`${name}\n  Endpoint        ${apiUrl}\n  Token Endpoint  ${tokenUrl}`);
}
// Printed once, as the deployments share one client.
console.log(`Client ID      ${CLIENT.clientId}\nClient Secret  ${CLIENT.clientSecret}`);

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  // Listening to these signals replaces Node's own ending of the process, hence the explicit exit.
  // The order matters: the deployments close before the engine behind one of them stops, and the
  // folder goes last, when the engine no longer uses it.
  process.on(signal, async () => {
    for (const deployment of Object.values(deployments)) deployment.close();
    await engine.stop();
    rmSync(dataDir, { recursive: true, force: true });
    process.exit(0);
  });
}
