/*
 * Gives an MCP client three tools for the program's window: set up a page, close a tab, and read
 * what is shown. Each tool sends one command through sendRendererCommand and wraps the awaited
 * reply with jsonResult, so no state is kept here. Navigating and closing first call
 * requireActiveConnection; reading doesn't. The descriptions tie the tools together: the reading
 * tool names the tab ids that the closing tool takes, and tells the page's setup in the words of
 * the navigating one.
 */
import { z } from 'zod';
import { COMPARE_MODES, ENTITY_DIAGRAM_MODES, OVERLAP_MODES } from '../../../shared/diagram-modes.ts';
import { filledText } from '../../../shared/ipc-contracts/common.ts';
import { NAV_PAGES } from '../../../shared/page-commands.ts';
import { sendRendererCommand } from '../command-bus.ts';
import { defineTool } from '../framework.ts';
import { requireActiveConnection } from '../guards.ts';
import { refuseForeignArguments, refuseWhatIsMissing } from '../navigation-targets.ts';
import { withFilteredColumns } from '../record-filters.ts';
import { jsonResult } from '../results.ts';
import { filePathArgument } from '../save-path.ts';
import { refuseUnknownKeys } from './options.ts';

/**
 * These schemas are shared by many fields. Calling describe on one gives a new schema, so a
 * description added for one field doesn't show at the others.
 */
const id = filledText.optional();
const text = z.string().optional();
const texts = z.array(z.string()).optional();
const flag = z.boolean().optional();
/** Null reaches the page, too: it means every column. */
const columns = z.array(z.string()).nullable().optional();
/**
 * Strict, so a misspelt key such as "direction" is refused; a plain z.object would drop it
 * silently, and the sort would seem to have been accepted.
 */
const sort = z.strictObject({ key: filledText, dir: z.enum(['asc', 'desc']).optional() }).optional();

/**
 * One flat schema holds the arguments of all pages, and each but page is optional. So the schema
 * can't say which argument belongs to which page or what a page needs; run leaves that to its
 * checks. A new argument needs a field here, or z.object drops it.
 */
const navigate = defineTool({
  name: 'vandrel_amblet_navigate',
  title: 'Navigate the Amblet window',
  description: `Opens a page of the window, set up as you ask. It steers the tabs of the active profile, and there must be one. Ten tabs fit: close your own, or the user's oldest make room. The pages, and what each takes:
- home, profiles, new_profile, preferences, import (begins an import), explore (begins a search)
- edit_profile: profileId, any of vandrel_amblet_list_profiles
- graphql_console: query, variables, runQuery
- search: searchParams, and result… for its table
- datasets, how the data sources overlap: diagramMode venn or upset, vennDatasets, and entities… for its table
- batch, one import of a profile that the program imported into: batchId, and record… for its table
- entity: entityId, diagramMode (${ENTITY_DIAGRAM_MODES.join(', ')}), groupBy for overview, chord, matrix, completeness and timeline, colorBy for detailed and map, fingerprintAxes, and record… and related… for its tables
- compare: entityId as side A, compareWithEntityId as side B, diagramMode golden, attributes or consistency (what keeps the two apart; golden where neither has consistency values), and record… for its table
- screening: nothing for the history; filePath for a new screening, which runSearch starts (vandrel_amblet_batch_search needs no window); or listId with listAction, diagramMode overview or shared, and changesOnly
- review: nothing for the queue, or caseId. The case is claimed for the user, who decides on what you propose in verdicts and note; nothing is applied before. Another caseId, or a page without tabs such as home, gives the case back, and is refused once the user has begun to decide. Do this whenever a case isn't clear-cut, in place of vandrel_amblet_resolve_review_case
Call vandrel_amblet_get_page_options first: it lists the keys of columns and sorts, the attributes and the datasets. …Columns show just these columns, and null shows all; "golden." with a field id adds that value of the golden record to a table of entities, also to sort by.`,
  input: z.object({
    page: z.enum(NAV_PAGES),
    profileId: id,
    batchId: id,
    entityId: id,
    compareWithEntityId: id,
    diagramMode: z.enum([...ENTITY_DIAGRAM_MODES, ...OVERLAP_MODES, ...COMPARE_MODES, 'shared']).optional(),
    searchParams: z.record(z.string(), z.unknown()).optional().describe('Field to value.'),
    resultFilter: text.describe('Part of a text, as in the other filters.'),
    resultColumns: columns,
    resultSort: sort,
    entitiesFilter: text,
    entitiesColumns: columns,
    entitiesSort: sort,
    vennDatasets: texts.describe('Up to 3.'),
    recordFilter: columns.describe('Expressions such as "city=Bonn".'),
    recordColumns: columns,
    recordSort: sort,
    relatedFilter: text,
    relatedColumns: columns,
    relatedSort: sort,
    groupBy: text.describe('An attribute, or "source".'),
    colorBy: text,
    fingerprintAxes: texts,
    filePath: filePathArgument.optional(),
    runSearch: flag,
    listId: z.uuid().optional(),
    listAction: z
      .enum(['open', 'run', 'update'])
      .optional()
      .describe('open (the default) shows its last run, run runs it again, update asks for a newer file.'),
    changesOnly: flag.describe('By default where the run changed anything.'),
    caseId: id,
    verdicts: z
      .array(z.object({ a: filledText, b: filledText, verdict: z.enum(['keep', 'reject', 'undecided']) }))
      .optional()
      .describe(
        "Two records each: a link of the case, or any other pair of its entities' records. Keeping joins, rejecting separates, undecided leaves it to the user.",
      ),
    note: text.describe('Your reasons.'),
    query: text,
    variables: text,
    runQuery: flag,
  }),
  // The results of the four checks are dropped, so a check can stop the call solely by throwing.
  // The command goes out after the last one has passed, so a refused call leaves the page as it
  // was. The two asynchronous checks must be awaited: otherwise the command would be sent before
  // they had decided.
  async run(args, { signal }) {
    requireActiveConnection();
    refuseForeignArguments(args);
    await refuseUnknownKeys(args);
    await refuseWhatIsMissing(args, signal);
    // withFilteredColumns comes after the checks, which therefore see the arguments as the client
    // gave them.
    return jsonResult(await sendRendererCommand('ui.navigate', withFilteredColumns(args)));
  },
});

const closeTab = defineTool({
  name: 'vandrel_amblet_close_tab',
  title: 'Close a workspace tab',
  description:
    'Closes a tab of the window, which needs an active profile. The user is asked where changes would be lost, and may keep it.',
  input: z.object({
    tabId: id.describe(
      'An `id` of `openTabs` in vandrel_amblet_get_current_page, such as "entity:…"; the active tab if left out.',
    ),
  }),
  // A left-out tabId is passed on as it is, since which tab is active is known to the window and
  // not here.
  async run(args) {
    requireActiveConnection();
    return jsonResult(await sendRendererCommand('ui.closeTab', args));
  },
});

const getCurrentPage = defineTool({
  name: 'vandrel_amblet_get_current_page',
  title: 'Get the current Amblet page',
  description:
    'Tells what the window shows: the page and how it is set up (`params`, in the words of vandrel_amblet_navigate), its route, the active profile and the open tabs. ' +
    'It needs no active profile.',
  input: z.object({}),
  // Without requireActiveConnection, so that a client can ask also while no profile is active.
  run: async () => jsonResult(await sendRendererCommand('ui.getState', {})),
});

export const uiTools = [navigate, closeTab, getCurrentPage];
