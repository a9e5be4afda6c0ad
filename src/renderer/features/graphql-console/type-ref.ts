/** A type as introspection writes it; any part of it may be missing. */
export interface TypeRef {
  readonly kind?: string;
  readonly name?: string | null;
  readonly ofType?: TypeRef | null;
}

/** The named type within lists and non-null marks. */
export function namedTypeRef(ref: TypeRef | null | undefined): TypeRef | undefined {
  let at = ref;
  while (at?.ofType && (at.kind === 'NON_NULL' || at.kind === 'LIST')) at = at.ofType;
  return at ?? undefined;
}

/** As GraphQL writes it: `[Record!]!`. */
export function typeRefToString(ref: TypeRef | null | undefined): string {
  if (ref?.ofType && ref.kind === 'NON_NULL') return `${typeRefToString(ref.ofType)}!`;
  if (ref?.ofType && ref.kind === 'LIST') return `[${typeRefToString(ref.ofType)}]`;
  return ref?.name || 'Unknown';
}

const NAVIGABLE_KINDS: readonly (string | undefined)[] = ['OBJECT', 'INPUT_OBJECT', 'ENUM', 'INTERFACE', 'UNION'];

/** Whether it can be opened; the types of introspection itself can't. */
export function isNavigable(ref: TypeRef | null | undefined): boolean {
  const base = namedTypeRef(ref);
  return NAVIGABLE_KINDS.includes(base?.kind) && Boolean(base?.name) && !base!.name!.startsWith('__');
}
