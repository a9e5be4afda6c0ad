/**
 * How a value crosses between the processes: as a row of JSON texts, the pieces, none of which is big enough to hold up
 * the process that writes or reads it. What is too long for the piece it stands in leaves a mark there and follows in
 * pieces of its own. Marks also stand for what JSON can't say, and for an object that has already crossed.
 */

/** Elements of a list, or fields of a record, that one piece holds at most. */
const RUN_LENGTH = 500;
/** Characters after which a piece is full; short texts and numbers still find room in a full one. */
const PIECE_SIZE = 200_000;
const SHORT_TEXT = 200;
const STEPS_BETWEEN_PAUSES = 2_000;

/** A record with this field is a mark. One of the caller's that has it too crosses as a long record, field by field. */
const MARK = '\0';
/** Begins a piece with marks in it; without one, a piece needs no second look. */
const MARKED = '~';

type Mark =
  | ['undefined']
  | ['number', string]
  | ['shared', object]
  | ['same', number]
  | ['long text' | 'long list' | 'long record' | 'shared long list' | 'shared long record']
  | ['bytes' | 'shared bytes', number];

/** What follows in pieces of its own. Pieces name it by its number: both sides count them in the same order. */
type Later = string | Uint8Array | unknown[] | Fields;
type Fields = Record<string, unknown>;

/** The objects that stand in more than one place. */
function* findShared(root: unknown): Generator<undefined, Set<unknown>> {
  const seen = new Set<unknown>();
  const shared = new Set<unknown>();
  const open = [{ children: [root], next: 0 }];
  for (let steps = 1; open.length > 0; steps++) {
    if (steps % STEPS_BETWEEN_PAUSES === 0) yield;
    const parent = open.at(-1)!;
    if (parent.next === parent.children.length) {
      open.pop();
      continue;
    }
    const child = parent.children[parent.next++];
    if (typeof child !== 'object' || child === null) continue;
    if (seen.has(child)) {
      shared.add(child);
      continue;
    }
    seen.add(child);
    if (child instanceof Uint8Array) continue;
    open.push({ children: Array.isArray(child) ? child : Object.values(child), next: 0 });
  }
  return shared;
}

class Encoder {
  readonly #shared: Set<unknown>;
  readonly #sent = new Map<unknown, number>();
  readonly #later: Later[] = [];
  #room = 0;
  #hasMarks = false;

  constructor(shared: Set<unknown>) {
    this.#shared = shared;
  }

  *pieces(root: unknown): Generator<string> {
    this.#later.push([root]);
    for (let place = 0; place < this.#later.length; place++) {
      const content = this.#later[place]!;
      // What has been sent is not held any longer: the list of a big answer is long.
      delete this.#later[place];
      if (typeof content === 'string') yield* this.#textPieces(place, content);
      else if (content instanceof Uint8Array) yield* this.#bytePieces(place, content);
      else if (Array.isArray(content)) yield* this.#listPieces(place, content);
      else yield* this.#recordPieces(place, content);
    }
  }

  *#textPieces(place: number, text: string): Generator<string> {
    for (let start = 0; start < text.length; start += PIECE_SIZE) {
      yield JSON.stringify([place, text.slice(start, start + PIECE_SIZE)]);
    }
  }

  *#bytePieces(place: number, bytes: Uint8Array): Generator<string> {
    for (let start = 0; start < bytes.length; start += PIECE_SIZE) {
      yield JSON.stringify([place, toBase64(bytes.subarray(start, start + PIECE_SIZE))]);
    }
  }

  *#listPieces(place: number, list: unknown[]): Generator<string> {
    for (let next = 0; next < list.length; ) {
      const run: unknown[] = [];
      this.#begin();
      while (next < list.length && run.length < RUN_LENGTH && this.#room > 0) run.push(this.#written(list[next++]));
      yield this.#piece(place, run);
    }
  }

  *#recordPieces(place: number, record: Fields): Generator<string> {
    const keys = Object.keys(record);
    for (let next = 0; next < keys.length; ) {
      const run: [string, unknown][] = [];
      this.#begin();
      while (next < keys.length && run.length < RUN_LENGTH && this.#room > 0) {
        const key = keys[next++]!;
        if (record[key] !== undefined) run.push([key, this.#written(record[key])]);
      }
      yield this.#piece(place, run);
    }
  }

  #begin(): void {
    this.#room = PIECE_SIZE;
    this.#hasMarks = false;
  }

  #piece(place: number, content: unknown): string {
    const text = JSON.stringify([place, content]);
    return this.#hasMarks ? MARKED + text : text;
  }

  #mark(...mark: Mark): object {
    this.#hasMarks = true;
    return { [MARK]: mark };
  }

  /** The value as JSON can write it: itself wherever possible, for copies cost time. */
  #written(value: unknown): unknown {
    switch (typeof value) {
      case 'string':
        this.#room -= value.length;
        if (value.length <= SHORT_TEXT || this.#room > 0) return value;
        this.#later.push(value);
        return this.#mark('long text');
      case 'number':
        this.#room -= 8;
        return Number.isFinite(value) && !Object.is(value, -0) ? value : this.#mark('number', numberText(value));
      case 'boolean':
        return value;
      case 'undefined':
        return this.#mark('undefined');
      case 'object':
        return value === null ? null : this.#writtenObject(value);
      default:
        throw new TypeError(`A ${typeof value} can't be sent to another process.`);
    }
  }

  #writtenObject(value: object): unknown {
    const isShared = this.#shared.has(value);
    if (isShared) {
      const number = this.#sent.get(value);
      if (number !== undefined) return this.#mark('same', number);
      this.#sent.set(value, this.#sent.size);
    }
    if (value instanceof Uint8Array) {
      this.#later.push(value);
      return this.#mark(isShared ? 'shared bytes' : 'bytes', value.length);
    }
    if (Array.isArray(value)) {
      if (value.length > RUN_LENGTH || this.#room <= 0) {
        this.#later.push(value);
        return this.#mark(isShared ? 'shared long list' : 'long list');
      }
      const list = this.#writtenList(value);
      return isShared ? this.#mark('shared', list) : list;
    }
    refuseSpecialObject(value);
    const keys = Object.keys(value);
    if (keys.length > RUN_LENGTH || this.#room <= 0 || Object.hasOwn(value, MARK)) {
      this.#later.push(value as Fields);
      return this.#mark(isShared ? 'shared long record' : 'long record');
    }
    const record = this.#writtenRecord(value as Fields, keys);
    return isShared ? this.#mark('shared', record) : record;
  }

  #writtenList(list: unknown[]): unknown[] {
    let copy: unknown[] | undefined;
    for (let i = 0; i < list.length; i++) {
      const written = this.#written(list[i]);
      if (written === list[i]) continue;
      copy ??= list.slice();
      copy[i] = written;
    }
    return copy ?? list;
  }

  #writtenRecord(record: Fields, keys: string[]): object {
    let copy: Fields | undefined;
    for (const key of keys) {
      this.#room -= key.length;
      // A field without a value arrives as no field, as in all JSON.
      if (record[key] === undefined) continue;
      const written = this.#written(record[key]);
      if (written === record[key]) continue;
      // Without a prototype, "__proto__" is a field like any other.
      copy ??= Object.assign(Object.create(null) as Fields, record);
      copy[key] = written;
    }
    return copy ?? record;
  }
}

/** Yields the pieces of a value, and nothing where it has only worked for a while: it may rest at either. */
export function* encodeValue(value: unknown): Generator<string | undefined, void> {
  const shared = yield* findShared(value);
  yield* new Encoder(shared).pieces(value);
}

/** Puts a value together from its pieces. */
export class ValueDecoder {
  readonly #root: unknown[] = [];
  readonly #shared: unknown[] = [];
  readonly #places: ((content: never, hasMarks: boolean) => void)[] = [this.#fillList(this.#root)];

  add(piece: string): void {
    const hasMarks = piece.startsWith(MARKED);
    const [place, content] = JSON.parse(hasMarks ? piece.slice(MARKED.length) : piece);
    this.#places[place]!(content as never, hasMarks);
  }

  /** The whole value, once all pieces are there. */
  get value(): unknown {
    return this.#root[0];
  }

  #fillList(list: unknown[]) {
    return (items: unknown[], hasMarks: boolean) => {
      for (const item of items) {
        list.push(item);
        if (hasMarks) this.#settle(list, list.length - 1);
      }
    };
  }

  #fillRecord(record: object) {
    return (fields: [string, unknown][], hasMarks: boolean) => {
      for (const [key, value] of fields) {
        setField(record, key, value);
        if (hasMarks) this.#settle(record, key);
      }
    };
  }

  /** Replaces the marks in what stands at `parent[key]`, in the order in which they were made. */
  #settle(parent: object, key: string | number): void {
    const at = parent as Record<string | number, unknown>;
    const value = at[key];
    if (typeof value !== 'object' || value === null) return;
    const mark = Object.hasOwn(value, MARK) ? ((value as Fields)[MARK] as Mark) : undefined;
    if (mark) at[key] = this.#meaning(mark, at, key);
    else this.#settleAll(value);
  }

  #settleAll(value: object): void {
    if (Array.isArray(value)) for (let i = 0; i < value.length; i++) this.#settle(value, i);
    else for (const key of Object.keys(value)) this.#settle(value, key);
  }

  #meaning(mark: Mark, parent: Record<string | number, unknown>, key: string | number): unknown {
    switch (mark[0]) {
      case 'undefined':
        return undefined;
      case 'number':
        return Number(mark[1]);
      case 'same':
        return this.#shared[mark[1]];
      case 'shared':
        this.#shared.push(mark[1]);
        this.#settleAll(mark[1]);
        return mark[1];
      case 'long text':
        this.#places.push((text: string) => {
          parent[key] += text;
        });
        return '';
      case 'bytes':
      case 'shared bytes': {
        const bytes = new Uint8Array(mark[1]);
        let end = 0;
        this.#places.push((base64: string) => {
          const content = fromBase64(base64);
          bytes.set(content, end);
          end += content.length;
        });
        if (mark[0] === 'shared bytes') this.#shared.push(bytes);
        return bytes;
      }
      case 'long list':
      case 'shared long list': {
        const list: unknown[] = [];
        this.#places.push(this.#fillList(list));
        if (mark[0] === 'shared long list') this.#shared.push(list);
        return list;
      }
      case 'long record':
      case 'shared long record': {
        const record = {};
        this.#places.push(this.#fillRecord(record));
        if (mark[0] === 'shared long record') this.#shared.push(record);
        return record;
      }
    }
  }
}

function numberText(value: number): string {
  return Object.is(value, -0) ? '-0' : String(value);
}

/** Records cross, also those made by a class of ours; dates, maps, errors and the like would arrive empty. */
function refuseSpecialObject(value: object): void {
  const prototype = Object.getPrototypeOf(value);
  if (prototype === Object.prototype || prototype === null) return;
  const kind = Object.prototype.toString.call(value).slice('[object '.length, -1);
  if (kind !== 'Object') throw new TypeError(`A ${kind} can't be sent to another process.`);
}

function setField(record: object, key: string, value: unknown): void {
  if (key === '__proto__') {
    Object.defineProperty(record, key, { value, writable: true, enumerable: true, configurable: true });
  } else {
    (record as Fields)[key] = value;
  }
}

function toBase64(bytes: Uint8Array): string {
  let characters = '';
  // Function calls take some ten thousand arguments at most.
  for (let start = 0; start < bytes.length; start += 8192) {
    characters += String.fromCharCode(...bytes.subarray(start, start + 8192));
  }
  return btoa(characters);
}

function fromBase64(base64: string): Uint8Array {
  const characters = atob(base64);
  const bytes = new Uint8Array(characters.length);
  for (let i = 0; i < characters.length; i++) bytes[i] = characters.charCodeAt(i);
  return bytes;
}
