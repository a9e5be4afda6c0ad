import { answerCalls } from '../thread-calls.ts';
import { readerCalls } from './reader-calls.ts';

// Reading a large file takes seconds. This thread does it, and keeps the file that the user is looking at.
answerCalls(readerCalls);
