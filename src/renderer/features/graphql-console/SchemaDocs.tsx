/*
 * Lets the user walk through the types of an introspected GraphQL schema. The outer component
 * deals with the states that have no data, and hands over to the explorer once there is an index.
 * The explorer keeps a path of type names, whose last one is shown, and a filter for field names.
 * A click on a type in a field or its arguments comes back through navigate and lengthens the
 * path; a click in the path shortens it.
 */
import type { IntrospectionField, IntrospectionInputValue, IntrospectionType, IntrospectionTypeRef } from 'graphql';
import { ChevronRight } from 'lucide-react';
import { Fragment, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { FilterInput } from '../../components/FilterInput.tsx';
import { Spinner } from '../../components/ui/Spinner.tsx';
import {
  type IntrospectionSource,
  SCHEMA_ROOT_KEY,
  type SchemaIndex,
  useSchemaIntrospection,
} from './introspection.ts';
import './SchemaDocs.css';
import { isNavigable, namedTypeRef, typeRefToString } from './type-ref.ts';

/** The types of whatever is connected, to walk through. */
export function SchemaDocs({ source }: { source: IntrospectionSource | null }) {
  const { t } = useTranslation();
  const { data, error, isLoading } = useSchemaIntrospection(source);
  // Must stay below the hooks, which React needs in the same order at each render; that is why the
  // introspection hook is called with a null source too.
  if (!source) return <p className="gql-docs-state">{t('gqlConsole.schema.noInstance')}</p>;
  if (isLoading) {
    return (
      <p className="gql-docs-state">
        <Spinner /> {t('gqlConsole.schema.loading')}
      </p>
    );
  }
  // Data goes before an error, so an error is told only when there is nothing to show. With
  // neither of them the message comes without a reason.
  if (!data) {
    return (
      <p className="gql-docs-state" data-error>
        {error
          ? t('gqlConsole.schema.loadErrorWithMessage', { error: error.message })
          : t('gqlConsole.schema.loadError')}
      </p>
    );
  }
  return <Explorer index={data} />;
}

type Navigate = (typeName: string) => void;

function Explorer({ index: { byName } }: { index: SchemaIndex }) {
  const { t } = useTranslation();
  // Never empty: it starts with the root key, navigate only appends, and a click in the trail
  // keeps at + 1 names, hence at least one. The assertion on the last name below rests on this.
  const [path, setPath] = useState<readonly string[]>([SCHEMA_ROOT_KEY]);
  // Not reset by navigation, so the same filter goes on to the next type.
  const [filter, setFilter] = useState('');

  const key = path.at(-1)!;
  const type = byName.get(key);
  if (!type) return <p className="gql-docs-state">{t('gqlConsole.schema.typeNotFound', { type: key })}</p>;

  const labelOf = (name: string) => (name === SCHEMA_ROOT_KEY ? t('gqlConsole.schema.rootLabel') : name);
  const navigate: Navigate = (name) => {
    // A name that the index lacks is ignored. Others are appended even if the path has them
    // already: going from Post back to User turns root, User, Post into root, User, Post, User.
    if (byName.has(name)) setPath([...path, name]);
  };
  return (
    <div className="gql-docs">
      <FilterInput grow value={filter} onChange={setFilter} placeholder={t('gqlConsole.schema.filterFields')} />
      <nav>
        {path.map((name, at) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a path may lead through one type twice
          <Fragment key={at}>
            {at > 0 && <ChevronRight aria-hidden />}
            <button
              type="button"
              aria-current={at === path.length - 1 || undefined}
              onClick={() => setPath(path.slice(0, at + 1))}
            >
              {labelOf(name)}
            </button>
          </Fragment>
        ))}
      </nav>
      <h3>
        {labelOf(key)}
        {key !== SCHEMA_ROOT_KEY && <small>{type.kind}</small>}
      </h3>
      {type.description && <p className="gql-docs-text">{type.description}</p>}
      {type.kind === 'ENUM' ? (
        <>
          <h4 className="vr-overline">{t('gqlConsole.schema.values')}</h4>
          <ul className="gql-docs-values">
            {type.enumValues.map(({ name }) => (
              <li key={name}>{name}</li>
            ))}
          </ul>
        </>
      ) : (
        <>
          <h4 className="vr-overline">{t(`gqlConsole.schema.${headingOf(key, type)}`)}</h4>
          <Fields fields={fieldsOf(type)} filter={filter} navigate={navigate} />
        </>
      )}
    </div>
  );
}

/**
 * The key is looked at before the kind, so the root gets its own heading whatever kind its entry
 * has.
 */
function headingOf(key: string, { kind }: IntrospectionType): 'rootTypes' | 'inputFields' | 'fields' {
  return key === SCHEMA_ROOT_KEY ? 'rootTypes' : kind === 'INPUT_OBJECT' ? 'inputFields' : 'fields';
}

type AnyField = IntrospectionField | IntrospectionInputValue;

function fieldsOf(type: IntrospectionType): readonly AnyField[] {
  if (type.kind === 'INPUT_OBJECT') return type.inputFields;
  // A type without fields, be the key missing or its value null, gives an empty list, for which
  // Fields shows its text about no matches.
  return 'fields' in type ? (type.fields ?? []) : [];
}

function Fields({ fields, filter, navigate }: { fields: readonly AnyField[]; filter: string; navigate: Navigate }) {
  const { t } = useTranslation();
  const wanted = filter.toLowerCase();
  // Matches anywhere in the name and without regard to case: "ID" keeps both id and userId. An
  // empty filter keeps all fields.
  const kept = fields.filter(({ name }) => name.toLowerCase().includes(wanted));
  if (kept.length === 0) return <p className="gql-docs-text">{t('gqlConsole.schema.noFieldsMatch', { filter })}</p>;
  return kept.map((field) => <FieldSig key={field.name} field={field} navigate={navigate} />);
}

function FieldSig({ field, navigate }: { field: AnyField; navigate: Navigate }) {
  // Input fields have no args key; they are drawn like a field without arguments.
  const args = 'args' in field ? field.args : [];
  return (
    <div className="gql-docs-field">
      <p>
        <b>{field.name}</b>
        {args.length > 0 && (
          <>
            (<wbr />
            {args.map(({ name, type }, at) => (
              <Fragment key={name}>
                {at > 0 && ', '}
                <span>{name}</span>: <TypeTok type={type} navigate={navigate} />
              </Fragment>
            ))}
            )
          </>
        )}
        : <TypeTok type={field.type} navigate={navigate} />
      </p>
      {field.description && <p className="gql-docs-text">{field.description}</p>}
    </div>
  );
}

function TypeTok({ type, navigate }: { type: IntrospectionTypeRef; navigate: Navigate }) {
  const text = typeRefToString(type);
  // Without a name to go to, the type is returned as plain text.
  const name = isNavigable(type) ? namedTypeRef(type)?.name : undefined;
  if (!name) return text;
  // Cuts the text around the bare name, so that only the name is a button. With "[User!]!" and
  // User, at is 1 and the parts are "[", "User" and "!]!".
  const at = text.indexOf(name);
  return (
    <>
      {text.slice(0, at)}
      <button type="button" onClick={() => navigate(name)}>
        {name}
      </button>
      {text.slice(at + name.length)}
    </>
  );
}
