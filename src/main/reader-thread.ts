import { fileCalls } from './file-reader/file-calls.ts';
import { screeningFileCalls } from './services/batch-search/file-calls.ts';
import { exportText } from './services/data-export/export-text.ts';
import { answerCalls } from './thread-calls.ts';
import { readProjection } from './vandrel/datasets/batch-reads.ts';

// Reading a large file takes seconds. This thread does it, and keeps the file that the user is looking at.
answerCalls({ ...fileCalls, ...screeningFileCalls, exportText, readProjection });
