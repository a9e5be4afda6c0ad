/**
 * Fixes at compile time which usage events exist and what each may carry. The interface maps an
 * event's name to its properties, built from the small unions here, and UsageEvent turns that map
 * into argument lists. A new entry in the interface is therefore enough for a new event to be
 * accepted, with its properties checked.
 */
type OnOff = 'on' | 'off';
/**
 * Words rather than booleans: a caller has to turn true into 'yes' before it compiles.
 */
type YesNo = 'yes' | 'no';
type Connection = 'local' | 'external';
/**
 * Has no keys, which is how UsageEvent recognises an event without properties.
 */
type None = Record<never, never>;

/** Every usage event with its properties. None of them tells what is in a record or what was searched for. */
export interface UsageEvents {
  'App Started': None;
  /** By the identity provider. */
  'Signed In': { method: string };
  'Signed Out': None;
  'Preference Changed': { setting: string; value: string | number | boolean };

  /** A use case, or "external-unmanaged" or "external-attached". */
  'Profile Created': { useCase: string };
  'Profile Deleted': { useCase: string };
  /** `kind` joins the tags of the profile's row. */
  'Profile Activated': { kind: string; useCase: string };

  'Page Viewed': { page: string };
  'Tab Opened': { kind: string };
  'Tab Closed': { kind: string };
  'Entity Opened': { source: string };
  'Search Run': { connection: Connection; fieldCount: number };
  'Text Search Run': { connection: Connection; tokens: number; fields: number; outcome: string };

  'Table Sorted': { table: string; column: string; direction: string };
  'Table Filtered': { table: string; mode: 'text' | 'chip' };
  'Table Exported': { table: string; rows: number };

  'Diagram Changed': { surface: string; mode: string };
  'Diagram Attribute Changed': { surface: string; role: string; attribute: string };
  'Diagram Exported': { surface: string; mode: string; action: 'download' | 'copy' };
  'Diagram Overlay Toggled': { overlay: 'cliques' | 'match-explainer' | 'cluster-health'; state: OnOff };
  'Overlap Region Selected': { mode: 'venn' | 'upset'; datasets: number };

  'Data Upload': { useCase: string; recordCount: number };
  'Import Mapping Confirmed': { connection: Connection; columns: number; mapped: number };
  'Dataset Deleted': { scope: 'records' | 'local-only' };
  'Data Export Run': { format: string; enriched: YesNo; split: 'single' | 'parts' };

  'Batch Search Run': {
    connection: Connection;
    /**
     * From here to errors there are only numbers: how many rows, not which ones.
     */
    rows: number;
    matched: number;
    noHit: number;
    skipped: number;
    filtered: number;
    errors: number;
    /**
     * Any text compiles here, unlike in ruleSet and list below, so a misspelt outcome goes
     * unnoticed.
     */
    outcome: string;
    ruleSet: 'default' | 'related' | 'custom';
    list: 'none' | 'first' | 'compared';
  };
  'Batch Search Exported': { format: string };
  'Screening List Created': { rows: number; keyed: YesNo; filtered: YesNo; permanent: YesNo };
  'Screening List Updated': { added: number; removed: number; changed: number; remapped: YesNo };
  'Screening List Pinned': { permanent: YesNo };
  'Screening List Deleted': None;

  'Review Case Created': None;
  'Review Case Claimed': { actor: string };
  'Review Case Released': None;
  'Review Case Resolved': { links: number; kept: number; rejected: number; actor: string };
  'Review Auto Resolution Run': {
    /**
     * Open text like outcome below; the compiler checks neither.
     */
    strategy: string;
    handled: number;
    kept: number;
    rejected: number;
    mixed: number;
    left: number;
    skipped: number;
    errors: number;
    outcome: string;
  };

  'Console Query Run': { connection: Connection; outcome: 'ok' | 'error' | 'failed' };
  'MCP Command Received': { kind: string };
}

/** The arguments of a call that sends an event: its name, and its properties if it has any. */
export type UsageEvent = {
  /**
   * An event without keys becomes a tuple of its name alone, such as ['App Started'], any other a
   * pair, such as ['Signed In', { method }]. Indexing the map by its own names then makes one
   * union of the tuples, so a name can't be paired with another event's properties.
   */
  [Name in keyof UsageEvents]: keyof UsageEvents[Name] extends never
    ? [name: Name]
    : [name: Name, props: UsageEvents[Name]];
}[keyof UsageEvents];
