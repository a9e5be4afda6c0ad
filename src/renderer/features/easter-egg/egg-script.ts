import type { AuthState } from '../../../shared/auth-state.ts';

const TYPE_MS = 55;
const LINE_HOLD_MS = 2200;
const END_HOLD_MS = 2800;
const RABBIT_RUN_MS = 7000;
/** After the rabbit has gone, it can still be followed for so long. */
const FOLLOW_GRACE_MS = 10_000;

const DEFAULT_NAME = 'Steward';

/** The first name of who is signed in. An account without a name carries its e-mail address as one. */
export function eggName(account: Pick<NonNullable<AuthState['account']>, 'name'> | null): string {
  const [word = ''] = account?.name.trim().split(/\s/) ?? [];
  return word === '' || word.includes('@') ? DEFAULT_NAME : word;
}

/** Each line replaces the one before. */
export const script = (name: string): string[] => [
  `No naps, ${name}...`,
  'The data runs deep...',
  'Follow a white rabbit...',
  `Tap, tap, hey ${name}.`,
];

/** What the status bar shows: a text as far as it is typed, or the rabbit's trail; null once all is over. */
export type EggView = { typed: string } | { trail: 'running' | 'left' } | null;

/** All that happens after a press on the logo, and when. */
export function eggRun(name: string): { atMs: number; view: EggView }[] {
  const moments: { atMs: number; view: EggView }[] = [];
  const lines = script(name);
  let atMs = 0;
  for (const [i, line] of lines.entries()) {
    for (let length = 1; length <= line.length; length++) {
      moments.push({ atMs, view: { typed: line.slice(0, length) } });
      atMs += TYPE_MS;
    }
    atMs += i === lines.length - 1 ? END_HOLD_MS : LINE_HOLD_MS;
  }
  return [
    ...moments,
    { atMs, view: { trail: 'running' } },
    { atMs: atMs + RABBIT_RUN_MS, view: { trail: 'left' } },
    { atMs: atMs + RABBIT_RUN_MS + FOLLOW_GRACE_MS, view: null },
  ];
}
