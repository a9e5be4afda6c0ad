/*
 * Shows the last answer or what stands in for it: the running notice goes before a result, and a
 * result before the empty hint. An earlier result is therefore hidden, head included, while the
 * next run is under way. The pane reads result, running and target from the console, and a click
 * on an id in the text goes out through onOpenEntity.
 */
import { Check, Copy, Play, X } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Badge } from '../../components/ui/Badge.tsx';
import { Button } from '../../components/ui/Button.tsx';
import { ViewState } from '../../components/ui/ViewState.tsx';
import { useCopied } from '../../lib/use-copied.ts';
import { useFormatters } from '../../providers/LocaleProvider.tsx';
import type { ConsoleResult } from './console-result.ts';
import { CodeViewer } from './editor/CodeViewer.tsx';
import './ResponsePane.css';
import type { Console } from './use-console.ts';
import type { ConsoleTarget } from './use-console-target.ts';

/**
 * The alert needs errors in the body besides isError: a plain status of 500 without them is marked
 * in the head only. An empty first message is left out together with its separator, so the count
 * stands alone.
 */
export function ResponsePane({
  console: { result, running, target },
  onOpenEntity,
}: {
  console: Console;
  onOpenEntity: (id: string) => void;
}) {
  const { t } = useTranslation();
  return (
    <section className="gql-pane gql-response">
      <header>
        <h2 className="vr-overline">{t('gqlConsole.response.title')}</h2>
        {result && !running && <ResultHead result={result} />}
      </header>
      {running ? (
        <ViewState kind="loading">
          {t('gqlConsole.response.executingOn', {
            target: running.on ?? t('gqlConsole.response.executingTargetFallback'),
          })}
        </ViewState>
      ) : result ? (
        <div className="gql-answer">
          {result.isError && result.errors && (
            <p role="alert">
              <b>{t('gqlConsole.response.errorCount', { count: result.errors.count })}</b>
              {result.errors.first !== '' && ` · ${result.errors.first}`}
            </p>
          )}
          <CodeViewer text={result.text} clickableIds={result.entityIds} onIdClick={onOpenEntity} />
        </div>
      ) : (
        <div className="gql-no-answer">
          <Play aria-hidden />
          <b>{t('gqlConsole.response.noResponse')}</b>
          <p>{t(`gqlConsole.response.${whatIsMissing(target)}`)}</p>
        </div>
      )}
    </section>
  );
}

/**
 * Picks the hint for an empty pane. A ready target gives emptyReady whatever its kind; the kind
 * only decides what an unready one is said to lack.
 */
function whatIsMissing({ ready, kind }: ConsoleTarget): 'emptyReady' | 'emptyNotConnected' | 'emptyNotReady' {
  return ready ? 'emptyReady' : kind === 'external' ? 'emptyNotConnected' : 'emptyNotReady';
}

/**
 * Equal bounds give exactly one decimal, so 2 is shown with a zero after the decimal sign and 2.34
 * is cut to 2.3.
 */
const ONE_DECIMAL = { minimumFractionDigits: 1, maximumFractionDigits: 1 };

/**
 * What is copied is the indented text on display. The size is counted by consoleResult on that
 * same text, so it can differ from what came over the network.
 */
function ResultHead({ result: { isError, status, ms, sizeKb, text } }: { result: ConsoleResult }) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const { copied, copy } = useCopied();
  return (
    <>
      <Badge variant={isError ? 'brand' : 'success'}>
        {isError ? <X aria-hidden /> : <Check aria-hidden />}
        <b>{status}</b>
        {t(`gqlConsole.response.${isError ? 'errors' : 'ok'}`)}
      </Badge>
      <span className="gql-meta">
        {formatNumber(ms)} ms · {formatNumber(sizeKb, ONE_DECIMAL)} KB
      </span>
      <Button variant="ghost" size="sm" onClick={() => copy(text)}>
        {copied ? <Check aria-hidden /> : <Copy aria-hidden />}
        {t('gqlConsole.response.copy')}
      </Button>
    </>
  );
}
