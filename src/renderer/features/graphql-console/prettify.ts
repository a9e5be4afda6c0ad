const INDENT = '  ';
/** Stands for a character within a block text. */
const HIDDEN = '\0';

/** Indents each line by the brackets before it. Lines within a block text are part of its value and stay. */
export function prettifyQuery(query: string): string {
  const codeLines = withoutBlockTexts(query).split('\n');
  let depth = 0;
  return query
    .split('\n')
    .map((line, at) => {
      const code = codeLines[at]!;
      const count = (brackets: RegExp) => code.match(brackets)?.length ?? 0;
      const ownDepth = /^\s*[})\]]/.test(code) ? Math.max(depth - 1, 0) : depth;
      depth = Math.max(depth + count(/[{([]/g) - count(/[})\]]/g), 0);
      if (code.startsWith(HIDDEN)) return line;
      const content = code.endsWith(HIDDEN) ? line.trimStart() : line.trim();
      return content === '' ? '' : INDENT.repeat(ownDepth) + content;
    })
    .join('\n');
}

/** Only the quotes that open a block text are left of it. Comments and other texts may have three quotes too. */
function withoutBlockTexts(query: string): string {
  return query.replace(/#.*|"""((?:\\"""|[\s\S])*?(?:"""|$))|"(?:[^"\\\n]|\\.)*"?/g, (whole, block?: string) =>
    block === undefined ? whole : `"""${block.replace(/[^\n]/g, HIDDEN)}`,
  );
}
