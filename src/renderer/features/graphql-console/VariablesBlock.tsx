/*
 * Edits the variables and headers that go with a query, in a block that can be resized and folded.
 * The texts live in the console object; the open tab and the fold are kept here, and the height
 * comes from useVarsHeight. The variables are parsed at each render, only to get the count on the
 * tab and the error under the editor; the text itself stays as typed.
 */
import { ChevronDown, ChevronUp } from 'lucide-react';
import { type CSSProperties, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { messageOf } from '../../../shared/error-message.ts';
import { GQL_VARS_HEIGHT_MAX, GQL_VARS_HEIGHT_MIN } from '../../../shared/ipc-contracts/console.ts';
import { VerticalGrip } from '../../components/VerticalGrip.tsx';
import { CodeEditor } from './editor/CodeEditor.tsx';
import { PaneTabs } from './PaneTabs.tsx';
import type { Console } from './use-console.ts';
import { useVarsHeight } from './use-vars-height.ts';
import './VariablesBlock.css';

/** What is sent beside the query: under it, as high as the user likes. */
export function VariablesBlock({ console: gql, stackHeight }: { console: Console; stackHeight: () => number }) {
  const { t } = useTranslation();
  const [tab, setTab] = useState<'variables' | 'headers'>('variables');
  const [isFolded, setIsFolded] = useState(false);
  // The stack's height is passed as a function, so it can be measured at the time it is needed.
  // The height that comes back is a percentage, handed to the stylesheet as a custom property and
  // rounded for the grip.
  const { height, startDrag, onStep } = useVarsHeight(stackHeight);
  const { count, error } = examined(gql.variables);
  const fold = t(`gqlConsole.editor.fold.${isFolded ? 'unfoldTitle' : 'foldTitle'}`);

  return (
    <section
      className="gql-vars"
      data-folded={isFolded || undefined}
      style={{ '--height': `${height}%` } as CSSProperties}
    >
      {!isFolded && (
        <VerticalGrip
          className="gql-vars-grip"
          label={t('gqlConsole.editor.dragToResize')}
          value={Math.round(height)}
          min={GQL_VARS_HEIGHT_MIN}
          max={GQL_VARS_HEIGHT_MAX}
          startDrag={startDrag}
          onStep={onStep}
        />
      )}
      <header>
        <PaneTabs
          value={tab}
          onSelect={(next) => {
            setTab(next);
            // A press on the tab that is already open unfolds the block too, which works because
            // PaneTabs reports such a press. The arrow keys end in a click and so unfold it as
            // well.
            setIsFolded(false);
          }}
          tabs={[
            { value: 'variables', label: t('gqlConsole.editor.variables'), badge: count },
            { value: 'headers', label: t('gqlConsole.editor.headers') },
          ]}
        />
        <button type="button" className="gql-act" title={fold} aria-label={fold} onClick={() => setIsFolded(!isFolded)}>
          {isFolded ? <ChevronUp aria-hidden /> : <ChevronDown aria-hidden />}
        </button>
      </header>
      {/* Hidden and not gone: each box remembers how to undo its changes. */}
      <div hidden={isFolded || tab !== 'variables'}>
        <CodeEditor
          value={gql.variables}
          onChange={gql.setVariables}
          onRun={gql.run}
          ariaLabel={t('gqlConsole.editor.variablesAria')}
        />
        {error !== undefined && (
          <p role="alert" className="gql-vars-error">
            {t('gqlConsole.editor.invalidJson', { error })}
          </p>
        )}
      </div>
      <div hidden={isFolded || tab !== 'headers'}>
        {gql.target.kind === 'external' ? (
          <p className="gql-vars-note">{t('gqlConsole.editor.headersExternal')}</p>
        ) : (
          <CodeEditor
            value={gql.headers}
            onChange={gql.setHeaders}
            onRun={gql.run}
            ariaLabel={t('gqlConsole.editor.headersAria')}
          />
        )}
      </div>
    </section>
  );
}

/** How many variables a text has, or why it has none. */
function examined(variables: string): { count: number; error?: string } {
  // Blank text means no variables and is no error, though JSON.parse would throw on it.
  if (variables.trim() === '') return { count: 0 };
  try {
    // Object.keys would throw on a JSON null, so that falls back to an empty object and counts 0.
    // Only the top level is counted: {"a": {"b": 1}} gives 1.
    return { count: Object.keys(JSON.parse(variables) ?? {}).length };
  } catch (error) {
    // With text that does not parse, as happens halfway through typing, the badge reads 0 and the
    // message appears under the editor.
    return { count: 0, error: messageOf(error) };
  }
}
