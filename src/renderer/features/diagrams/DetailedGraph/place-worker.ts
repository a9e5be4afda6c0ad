/*
 * Places records off the calling thread, answering each message with one placement.
 */
import { placeRecords } from './place-records.ts';

addEventListener('message', ({ data }) => postMessage(placeRecords(data)));
