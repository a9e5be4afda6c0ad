/*
 * Shows the query editor, with buttons to prettify and save, and the variables block in one stack
 * with it. The texts and actions come from the console object, and the schema, null while there is
 * none, is handed on to the query editor. What the pane adds is the measuring of the stack that
 * both share.
 */
import type { GraphQLSchema } from 'graphql';
import { Save, TextAlignStart } from 'lucide-react';
import { useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '../../components/ui/Button.tsx';
import { CodeEditor } from './editor/CodeEditor.tsx';
import type { Console } from './use-console.ts';
import { VariablesBlock } from './VariablesBlock.tsx';

export function QueryPane({ console: gql, schema }: { console: Console; schema: GraphQLSchema | null }) {
  const { t } = useTranslation();
  // The height is read from this element when stackHeight is called and not at render, so it is
  // right after a resize as well. It counts as 0 while nothing is mounted.
  const stack = useRef<HTMLDivElement>(null);
  return (
    <section className="gql-pane">
      <header>
        <h2 className="vr-overline">{t('gqlConsole.editor.query')}</h2>
        <Button variant="ghost" size="sm" title={t('gqlConsole.editor.prettify')} onClick={gql.prettify}>
          <TextAlignStart aria-hidden />
          {t('gqlConsole.editor.prettify')}
        </Button>
        <Button variant="ghost" size="sm" title={t('gqlConsole.editor.save')} onClick={gql.save}>
          <Save aria-hidden />
          {t('gqlConsole.editor.save')}
        </Button>
      </header>
      <div ref={stack} className="gql-stack">
        <CodeEditor
          value={gql.query}
          onChange={gql.setQuery}
          onRun={gql.run}
          ariaLabel={t('gqlConsole.editor.queryEditorAria')}
          schema={schema}
        />
        <VariablesBlock console={gql} stackHeight={() => stack.current?.clientHeight ?? 0} />
      </div>
    </section>
  );
}
