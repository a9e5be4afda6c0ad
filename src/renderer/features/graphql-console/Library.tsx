/*
 * Lists what can be opened in the console: saved queries, examples and past runs, each as a group
 * of rows. The data and the callbacks come in as props; the state kept here concerns only the
 * renaming of a saved query. A click on a row picks it, and the buttons beside it rename or
 * delete. Renaming swaps the row for a text field, which reports one name when it is done, and the
 * row decides whether that is worth passing on.
 */
import { Bookmark, Clock, type LucideIcon, Pencil, Star } from 'lucide-react';
import { type ReactNode, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { GraphQLHistoryEntry, SavedGraphQLQuery } from '../../../shared/ipc-contracts/console.ts';
import { Input } from '../../components/ui/Input.tsx';
import { useFormatters } from '../../providers/LocaleProvider.tsx';
import { ConfirmClear, ConfirmDelete } from './Armed.tsx';
import './Library.css';
import type { ConsoleSample } from './samples.ts';

export type LibraryProps = {
  activeId: string | null;
  /**
   * Saved queries and examples both go through this one, which is why activeId is compared with
   * the ids of both lists.
   */
  onPick: (query: Pick<ConsoleSample, 'id' | 'query' | 'vars'>) => void;
  samples: readonly ConsoleSample[];
  saved: readonly SavedGraphQLQuery[];
  onRename: (id: string, name: string) => void;
  onDeleteSaved: (id: string) => void;
  history: readonly GraphQLHistoryEntry[];
  /**
   * Compared with the hid of history entries, independently of activeId, so a query and a run can
   * be marked at the same time.
   */
  activeHid: string | null;
  onPickRun: (entry: GraphQLHistoryEntry) => void;
  onDeleteRun: (hid: string) => void;
  onClearHistory: () => void;
};

/**
 * The saved group is left out when it is empty, while the history group stays and says that
 * nothing was run.
 */
export function Library({ activeId, onPick, samples, saved, history, activeHid, ...actions }: LibraryProps) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  return (
    <div className="gql-library">
      {saved.length > 0 && (
        <Group label={t('gqlConsole.library.saved')} end={saved.length}>
          {saved.map((query) => (
            <SavedRow
              key={query.id}
              query={query}
              isActive={query.id === activeId}
              onPick={() => onPick(query)}
              onRename={(name) => actions.onRename(query.id, name)}
              onDelete={() => actions.onDeleteSaved(query.id)}
            />
          ))}
        </Group>
      )}
      <Group label={t('gqlConsole.library.examples')} end={samples.length}>
        {samples.map((sample) => (
          <Row
            key={sample.id}
            icon={Star}
            name={sample.name}
            detail={sample.op}
            isActive={sample.id === activeId}
            onPick={() => onPick(sample)}
          />
        ))}
      </Group>
      <Group
        label={t('gqlConsole.library.history')}
        end={history.length > 0 ? <ConfirmClear onClear={actions.onClearHistory} /> : 0}
      >
        {history.length === 0 && <li className="gql-library-empty">{t('gqlConsole.library.noQueriesRun')}</li>}
        {history.map((entry) => (
          <Row
            key={entry.hid}
            icon={Clock}
            name={entry.op}
            detail={`${entry.isPartial ? `${t('gqlConsole.library.partial')} · ` : ''}${entry.time} · ${formatNumber(entry.ms)} ms`}
            isActive={entry.hid === activeHid}
            onPick={() => actions.onPickRun(entry)}
            chip={
              <em data-error={entry.error || undefined}>{entry.error ? t('gqlConsole.library.err') : entry.status}</em>
            }
          >
            <ConfirmDelete
              label={t('gqlConsole.library.deleteFromHistory')}
              onDelete={() => actions.onDeleteRun(entry.hid)}
            />
          </Row>
        ))}
      </Group>
    </div>
  );
}

/**
 * A number as end is drawn as a count, anything else is placed as it is. The history uses both: 0
 * when it is empty, the clear button otherwise.
 */
function Group({ label, end, children }: { label: string; end: ReactNode; children: ReactNode }) {
  return (
    <section>
      <h3 className="vr-overline">
        {label}
        {typeof end === 'number' ? <span>{end}</span> : end}
      </h3>
      <ul>{children}</ul>
    </section>
  );
}

type RowProps = {
  icon: LucideIcon;
  name: string;
  detail: string;
  isActive: boolean;
  onPick: () => void;
  /**
   * Drawn inside the pick button, so a click on it picks the row too.
   */
  chip?: ReactNode;
  /** What can be done with it. */
  children?: ReactNode;
};

/**
 * The actions sit beside the pick button and not in it: buttons must not be nested, and a click on
 * delete would bubble up and pick the row as well. An inactive row passes undefined for
 * data-active, which React leaves out, whereas false would be written out as text.
 */
function Row({ icon: Icon, name, detail, isActive, onPick, chip, children }: RowProps) {
  return (
    <li className="gql-row" data-active={isActive || undefined}>
      <button type="button" aria-current={isActive || undefined} title={`${name}\n${detail}`} onClick={onPick}>
        <Icon aria-hidden />
        <span>
          <b className="vr-cut">{name}</b>
          <small className="vr-cut">{detail}</small>
        </span>
        {chip}
      </button>
      {children && <span className="gql-row-actions">{children}</span>}
    </li>
  );
}

function SavedRow({
  query,
  isActive,
  onPick,
  onRename,
  onDelete,
}: {
  query: SavedGraphQLQuery;
  isActive: boolean;
  onPick: () => void;
  onRename: (name: string) => void;
  onDelete: () => void;
}) {
  const { t } = useTranslation();
  const [isRenaming, setIsRenaming] = useState(false);
  // Replaces the whole row, so there is nothing to pick or delete while the name is edited, and a
  // delete button that was armed starts afresh afterwards.
  if (isRenaming) {
    return (
      <li className="gql-row">
        <Bookmark aria-hidden />
        <NameField
          name={query.name}
          onDone={(name) => {
            // Closes the field in any case, also when the name is then dropped.
            setIsRenaming(false);
            // The name arrives trimmed, so one typed over with blanks is empty here and the old
            // name stays.
            if (name !== '' && name !== query.name) onRename(name);
          }}
        />
      </li>
    );
  }
  return (
    <Row icon={Bookmark} name={query.name} detail={query.op} isActive={isActive} onPick={onPick}>
      <button
        type="button"
        className="gql-act"
        title={t('gqlConsole.library.rename')}
        onClick={() => setIsRenaming(true)}
      >
        <Pencil aria-label={t('gqlConsole.library.rename')} />
      </button>
      <ConfirmDelete label={t('gqlConsole.library.deleteSavedQuery')} onDelete={onDelete} />
    </Row>
  );
}

/** Told the name when it is left, the old one after Escape. */
function NameField({ name, onDone }: { name: string; onDone: (name: string) => void }) {
  const { t } = useTranslation();
  // A ref and not state, because a second finish may come before the next render and would still
  // see the old state in its closure.
  const isDone = useRef(false);
  const finish = (value: string) => {
    if (isDone.current) return; // the field is left once more when it goes
    // Set before onDone, which takes the field away and can thereby bring on the next blur.
    isDone.current = true;
    onDone(value.trim());
  };
  return (
    <Input
      aria-label={t('gqlConsole.library.rename')}
      defaultValue={name}
      autoFocus
      onFocus={(event) => event.currentTarget.select()}
      onBlur={(event) => finish(event.currentTarget.value)}
      onKeyDown={(event) => {
        if (event.key === 'Enter') finish(event.currentTarget.value);
        else if (event.key === 'Escape') {
          // Marks the key as used: the side panel listens for Escape on the document and closes
          // unless the default was prevented.
          event.preventDefault();
          // Passes the old name, which the row takes as no change. The typed text cannot follow
          // with a later blur, as isDone is set by then.
          finish(name);
        }
      }}
    />
  );
}
