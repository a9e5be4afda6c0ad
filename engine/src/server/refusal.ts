import { EngineError } from '../engine.ts';

/** Every refusal names the faulty member of the request first. */
export function refuse(place: string, reason: string): never {
  throw new EngineError(`${place}: ${reason}`);
}

/** A whole number of a request; null stands for its default, as if it were not there. */
export function numberBetween(
  input: number | null | undefined,
  { ifAbsent, min, max }: { ifAbsent: number; min: number; max: number },
  place: string,
): number {
  const number = input ?? ifAbsent;
  if (number < min) refuse(place, `${number} is less than ${min}`);
  if (number > max) refuse(place, `${number} is more than ${grouped(max)}`);
  return number;
}

export function quoted(value: unknown): string {
  const text = JSON.stringify(value);
  return text.length > 100 ? `${text.slice(0, 99)}…` : text;
}

export function grouped(number: number): string {
  return number.toLocaleString('en-US');
}
