import { useState } from 'react';

/** The value or, while there is none, the last one: a question that fails leaves on screen what was there. */
export function useLastKnown<T>(value: T | undefined): T | undefined {
  const [last, setLast] = useState(value);
  if (value !== undefined && value !== last) setLast(value);
  return value ?? last;
}
