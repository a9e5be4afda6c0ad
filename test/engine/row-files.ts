import { readdirSync, readlinkSync } from 'node:fs';

/** The open files in which the rows of runs lie. */
export const rowFiles = () =>
  readdirSync('/proc/self/fd').flatMap((file) => {
    try {
      const path = readlinkSync(`/proc/self/fd/${file}`);
      return /batch-search\..*\(deleted\)|runs\/[\w-]+\.json/.test(path) ? [path] : [];
    } catch {
      return []; // closed meanwhile
    }
  });
