/*
 * Draws a small decorative picture for a use case: a pictogram beside three empty elements that
 * are left to the stylesheet.
 */
import type { ReactElement } from 'react';
import type { UseCaseId } from '../../../../shared/use-cases.ts';
import './SchemaPreview.css';

/**
 * The `Record` type demands a pictogram for each use case. The shapes fit the 32 by 32 view box
 * below, and `evenodd` cuts the windows out of the building.
 */
const PICTOGRAMS: Record<UseCaseId, ReactElement> = {
  person: (
    <>
      <circle cx="16" cy="10" r="5.5" />
      <path d="M5 28c0-6.6 4.9-10 11-10s11 3.4 11 10z" />
    </>
  ),
  company: (
    <path
      fillRule="evenodd"
      d="M4 28V15l7-5v5l7-5v5l4-2.9V4h4v24zM8 20v3.5h3.5V20zm6.2 0v3.5h3.5V20zm6.3 0v3.5H24V20z"
    />
  ),
};

/** A record of the schema, from so far away that only its shape is seen. */
export function SchemaPreview({ schema }: { schema: UseCaseId }) {
  return (
    <span className="vr-schema-preview" aria-hidden>
      <svg viewBox="0 0 32 32" aria-hidden>
        {PICTOGRAMS[schema]}
      </svg>
      <span>
        <i />
        <i />
        <i />
      </span>
    </span>
  );
}
