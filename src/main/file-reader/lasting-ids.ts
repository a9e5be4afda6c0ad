import { createHash } from 'node:crypto';
import { fileBytes } from './data-bytes.ts';

const BYTES_AT_ONCE = 8 * 1024 * 1024;

/**
 * Gives the id of each place in the file. The same content gives the same ids, so a file that is imported again replaces
 * its records in place of doubling them; another file of the same name has others.
 */
export function idsByPlace(filePath: string): (place: number) => string {
  const content = createHash('sha256');
  const bytes = fileBytes(filePath);
  for (let at = 0; at < bytes.length; at += BYTES_AT_ONCE) content.update(bytes.subarray(at, at + BYTES_AT_ONCE));
  const digest = content.digest();
  return (place) => nameUuid(createHash('sha1').update(digest).update(String(place)).digest());
}

/** A UUID of version 5, which also services accept that know no newer ones. */
function nameUuid(hash: Buffer): string {
  hash[6] = (hash[6]! & 0x0f) | 0x50;
  hash[8] = (hash[8]! & 0x3f) | 0x80;
  return hash.toString('hex', 0, 16).replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-');
}
