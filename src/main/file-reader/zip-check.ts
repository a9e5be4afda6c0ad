import { crc32, inflateRawSync } from 'node:zlib';
import { MAX_TEXT_BYTES } from './data-bytes.ts';
import { FileProblem } from './file-problem.ts';

const DIRECTORY_END = Buffer.from('PK\x05\x06');
const DIRECTORY_ENTRY = 0x02014b50;
const DEFLATED = 8;

/**
 * Throws when something in the archive isn't what was packed into it. The reader of spreadsheets doesn't look, and
 * takes a sheet for shorter than it is.
 */
export function checkZip(zip: Buffer): void {
  const end = zip.lastIndexOf(DIRECTORY_END);
  if (end === -1) throw new Error('the archive has no end');
  let entry = zip.readUInt32LE(end + 16);
  for (let left = zip.readUInt16LE(end + 10); left > 0; left--) {
    if (zip.readUInt32LE(entry) !== DIRECTORY_ENTRY) throw new Error('the list of files is damaged');
    const nameLength = zip.readUInt16LE(entry + 28);
    const name = zip.toString('utf8', entry + 46, entry + 46 + nameLength);
    if (name.endsWith('.xml') && zip.readUInt32LE(entry + 24) > MAX_TEXT_BYTES) throw new FileProblem('largeSheet');
    const file = zip.readUInt32LE(entry + 42);
    const start = file + 30 + zip.readUInt16LE(file + 26) + zip.readUInt16LE(file + 28);
    const packed = zip.subarray(start, start + zip.readUInt32LE(entry + 20));
    const content = zip.readUInt16LE(entry + 10) === DEFLATED ? inflateRawSync(packed) : packed;
    if (crc32(content) !== zip.readUInt32LE(entry + 16)) throw new Error(`${name} is damaged`);
    entry += 46 + nameLength + zip.readUInt16LE(entry + 30) + zip.readUInt16LE(entry + 32);
  }
}
