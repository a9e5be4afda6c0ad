/*
 * Lays out each posted input in the worker and posts the result back.
 */
import { layOutOverlap } from './lay-out-overlap.ts';

addEventListener('message', ({ data }) => postMessage(layOutOverlap(data)));
