/** The picture of the person with this e-mail address, fetched and kept by the main process. */
export function gravatarUrl(email: string | null | undefined): string | null {
  return email ? `avatar://gravatar/${encodeURIComponent(email)}` : null;
}

/** The logo of the organization with this domain. */
export function logoUrl(domain: string | null | undefined): string | null {
  return domain ? `avatar://logo/${encodeURIComponent(domain)}` : null;
}

/** The letters that stand in for a picture. */
export function initialsOf(nameOrEmail: string): string {
  const [name = ''] = nameOrEmail.split('@', 1);
  const words = name.split(/\s+/).filter((word) => word !== '');
  const letters = words.slice(0, 2).map((word) => [...word][0]);
  return letters.join('').toUpperCase() || '?';
}
