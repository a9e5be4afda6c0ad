/*
 * Answers each message with what findWeakPoints returns for its data.
 */
import { findWeakPoints } from './find-weak-points.ts';

addEventListener('message', ({ data }) => postMessage(findWeakPoints(data)));
