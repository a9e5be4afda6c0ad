// A program of its own on the shell, for what ends a process or needs two of them: node program.ts <user data>
import { openShell } from '../../src/main/shell/shell.ts';

const shell = await openShell({
  name: 'Workbench',
  userData: process.argv[2]!,
  mode: 'e2e',
  softwareGl: false,
  preload: '',
  handle: async () => undefined,
  receive: () => {},
  serve: async () => ({ type: 'text/html; charset=utf-8', body: '<!doctype html><title>Workbench</title>' }),
  log: (message) => console.log(message),
});
shell.onAllWindowsClosed(() => {
  console.log('all windows closed');
  process.exit(0);
});
process.on('SIGTERM', () => shell.quit());
await shell.createWindow({ width: 1000, height: 700, minWidth: 960, minHeight: 600 });
console.log('window open');
