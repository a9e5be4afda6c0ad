import { consonantsOf, soundOf } from '../letters/name-sounds.ts';
import type { Texts } from '../texts.ts';
import { initialsOf, type WordKnowledge } from '../transformers/name-words.ts';
import { type Handle, ValueIndex } from '../value-index.ts';
import { SimilarWords } from './similar-words.ts';
import { inRow, isRough, likenessTo, soundTogether } from './whole-names.ts';

/** Of the words that two names could share, so many have to sound alike, */
const LEAST_SHARED = 0.65;
/** unless so few records have one: whatever else is misspelt, they are quickly looked through. */
const FEW_RECORDS = 50;
const ENOUGH = 255;
/** Of a name that was written together with another one. */
const SHORTEST = 2;
/** An error makes a rare word: what so many have is spelled as they want it. */
const MANY_RECORDS = 8;
/** A word of one in a thousand tells all that a word can. While there are few records, nobody knows how rare it is. */
const TELLING = 3;
const IMAGINED_RECORDS = 3000;
/** Longer names have enough others to be found by. */
const MANY_WORDS = 6;

/** Finds the records whose names may be like one that is searched for, and tells how like they are. */
export class NameIndex {
  readonly #knowledge: WordKnowledge;
  readonly #records = new ValueIndex();
  readonly #sounds = new SimilarWords();
  /** In capitals those of words that came in another script. */
  readonly #byConsonants = new ValueIndex();
  #recordCount = 0;
  #wordCounts = new Uint8Array(1024);
  /** Of a search, while it runs: how many of its words each record has, and the last of them. */
  #found = new Uint8Array(1024);
  #foundBy = new Uint8Array(1024);

  constructor(knowledge: WordKnowledge) {
    this.#knowledge = {
      ...knowledge,
      weightOf: (word) => knowledge.weightOf(word) * this.#tellingOf(word),
      // علي is read as LY, and has nothing to do with all those called Li.
      isCommon: (word) => knowledge.isCommon(word) || (!isRough(word) && this.#countOf(word) > MANY_RECORDS),
    };
  }

  /** For names as their words: 0 to 1. */
  likenessTo(name: string): (words: Texts) => number {
    return likenessTo(name.split(' '), this.#knowledge);
  }

  #countOf(word: string): number {
    return this.#records.countOf(soundOf(word));
  }

  #tellingOf(word: string): number {
    const rarity = Math.log10((this.#recordCount + IMAGINED_RECORDS) / (this.#countOf(word) + 1));
    return Math.max(0.2, Math.min(1, rarity / TELLING));
  }

  add(handle: Handle, names: Texts): void {
    this.#recordCount++;
    if (handle >= this.#wordCounts.length) {
      const counts = new Uint8Array(2 * handle);
      counts.set(this.#wordCounts);
      this.#wordCounts = counts;
      this.#found = new Uint8Array(2 * handle);
      this.#foundBy = new Uint8Array(2 * handle);
    }
    this.#wordCounts[handle] = Math.min(...names.map((name) => name.split(' ').length));
    const { sounds, consonants } = this.#keysOf(names);
    for (const sound of sounds) if (this.#records.add(sound, handle) === undefined) this.#sounds.add(sound);
    for (const letters of consonants) this.#byConsonants.add(letters, handle);
  }

  remove(handle: Handle, names: Texts): void {
    this.#recordCount--;
    const { sounds, consonants } = this.#keysOf(names);
    for (const sound of sounds) if (this.#records.remove(sound, handle)) this.#sounds.remove(sound);
    for (const letters of consonants) this.#byConsonants.remove(letters, handle);
  }

  #keysOf(names: Texts) {
    const sounds = new Set<string>();
    const consonants = new Set<string>();
    for (const name of names) {
      const words = name.split(' ');
      for (const word of words) {
        if (isRough(word)) consonants.add(consonantsOf(word).toUpperCase());
        else {
          consonants.add(consonantsOf(word));
          for (const form of this.#knowledge.formsOf(word)) sounds.add(soundOf(form));
        }
      }
      const together = isRough(name) || arabicWord.test(name) ? soundTogether(words) : undefined;
      if (together !== undefined) consonants.add(isRough(name) ? together.toUpperCase() : together);
      // PLA, the People's Liberation Army
      if (words.length > 2) sounds.add(soundOf(initialsOf(words)));
    }
    return { sounds, consonants };
  }

  find(name: string): Handle[] {
    const words = name.split(' ');
    if (words.length === 1) return [words, ...this.#apart(name)].flatMap((names) => this.#findWords(names));
    const joined = [
      ...this.#soundsLike(words.join('')),
      ...[initialsOf(words), ...inRow(words, 2).map((row) => row.join(''))].map(soundOf),
    ];
    // What nobody has may be two words: CyberPower Systems and Cyber Power Systems
    const apart = words.flatMap((word, at) =>
      this.#countOf(word) > 0 ? [] : this.#apart(word).map((halves) => words.toSpliced(at, 1, ...halves)),
    );
    const together = soundTogether(words) ?? '';
    return [
      ...[words, ...apart, ...withTwoJoined(words)].flatMap((names) => this.#findWords(names)),
      ...joined.flatMap((sound) => this.#records.find(sound)),
      ...this.#byConsonants.find(isRough(name) ? together : together.toUpperCase()),
    ];
  }

  /** Ramimakhlouf, who has two names that others have. */
  #apart(word: string): string[][] {
    return Array.from({ length: word.length }, (_, at) => [word.slice(0, at), word.slice(at)])
      .slice(SHORTEST, 1 - SHORTEST)
      .filter((halves) => halves.every((half) => this.#countOf(half) > 0));
  }

  #findWords(name: Texts): Handle[] {
    const found = this.#found;
    const counts = this.#wordCounts;
    const words = name.filter((word) => word.length > 1).map((word) => this.#recordsWith(word));
    const leastOf = (handle: Handle) => LEAST_SHARED * Math.min(words.length, counts[handle]!);
    const touched: Handle[] = [];
    // The rarest first: whoever has none of the others need not be remembered.
    words
      .toSorted((a, b) => a.count - b.count)
      .forEach(({ lists, count }, at) => {
        const isRare = count <= FEW_RECORDS;
        const left = isRare ? ENOUGH : words.length - at;
        for (const list of lists) {
          for (const handle of list) {
            if (found[handle] === 0) {
              if (left < leastOf(handle)) continue;
              touched.push(handle);
            } else if (this.#foundBy[handle] === at) continue;
            this.#foundBy[handle] = at;
            found[handle] = isRare || found[handle] === ENOUGH ? ENOUGH : found[handle]! + 1;
          }
        }
      });
    return touched.filter((handle) => {
      const isAlike = found[handle]! >= leastOf(handle);
      found[handle] = 0;
      return isAlike;
    });
  }

  /** With the word, misspelt or in another script, a nickname or the initial. */
  #recordsWith(word: string) {
    const consonants = consonantsOf(word);
    const inOtherScript = this.#byConsonants.find(consonants.toUpperCase());
    const sounds = new Set(this.#knowledge.formsOf(word).flatMap((form) => this.#soundsLike(form)));
    const lists = isRough(word)
      ? [inOtherScript, this.#byConsonants.find(consonants)]
      : [inOtherScript, ...[...sounds, word[0]!].map((sound) => this.#records.find(sound))];
    return { lists, count: lists.reduce((sum, list) => sum + list.length, 0) };
  }

  #soundsLike(word: string): string[] {
    const sound = soundOf(word);
    return [sound, ...this.#sounds.find(sound)];
  }
}

/** Arabic writes these together with the next word. */
const arabicWord = /\b(?:al|el|abd)/;

/** Ji-hoon Lee, whom Korean knows as Jihoon. Of two words, both are looked up joined anyway. */
const withTwoJoined = (words: Texts): string[][] =>
  words.length > 2 && words.length < MANY_WORDS
    ? words.slice(1).map((word, at) => words.toSpliced(at, 2, words[at]! + word))
    : [];
