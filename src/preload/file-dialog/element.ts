type Properties<T> = Partial<Omit<T, 'style'>> & { aria?: Record<string, string> };

/** An element with its properties, ARIA attributes and children; `undefined` children are left out. */
export function element<K extends keyof HTMLElementTagNameMap>(
  tag: K,
  { aria = {}, ...properties }: Properties<HTMLElementTagNameMap[K]> = {},
  ...children: (Node | string | undefined)[]
): HTMLElementTagNameMap[K] {
  const created = document.createElement(tag);
  Object.assign(created, properties);
  for (const [name, value] of Object.entries(aria)) created.setAttribute(`aria-${name}`, value);
  created.append(...children.filter((child) => child !== undefined));
  return created;
}
