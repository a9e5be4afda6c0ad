import { answerCalls } from '../../thread-calls.ts';
import { searchCalls } from './search-calls.ts';

// Files, searches and results are larger than the main process could handle while it answers the page.
answerCalls(searchCalls);
