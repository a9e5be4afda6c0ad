/** The product's mark, in the colour of the text round it. */
export function BrandMark() {
  return (
    <svg width="20" height="20" viewBox="21 14 93 93" fill="currentColor" aria-hidden="true">
      <path d="M36 34 67.5 86 99 34" fill="none" stroke="currentColor" strokeWidth="19" strokeLinejoin="round" />
      <circle cx="36" cy="31" r="15" />
      <circle cx="99" cy="31" r="15" />
      <circle cx="67.5" cy="84" r="23.5" />
    </svg>
  );
}
