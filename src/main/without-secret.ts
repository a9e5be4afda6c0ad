interface Options {
  /** What holds the secret in a form of its own, such as a header. */
  also?: string;
  shownAs?: string;
}

/** For what a service says of a request: some quote the secret that came with it, in any of the forms in which it did. */
export function withoutSecret(text: string, secret: string, { also = '', shownAs = '[secret]' }: Options = {}): string {
  const forms = [
    also,
    secret,
    encodeURIComponent(secret),
    new URLSearchParams([['', secret]]).toString().slice(1),
    JSON.stringify(secret).slice(1, -1),
  ];
  return forms.filter(Boolean).reduce((shown, form) => shown.replaceAll(form, shownAs), text);
}
