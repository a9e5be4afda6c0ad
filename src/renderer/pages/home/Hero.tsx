/*
 * Draws the top of the home page: a pitch in words, buttons and figures beside the graph of one
 * entity. The caller hands in finished facts, and `situation` among them picks the heading, the
 * lead, the buttons, the ribbon and the text of the ghost card. The active connection is read here
 * as well, for its name, its noun and a failed state. The graph has its own path: the entity's id
 * is looked up while the code of the drawing loads, and a ghost card fills the place until the
 * entity is there.
 */
import { Link } from '@tanstack/react-router';
import { Layers, Plus, Search, Upload } from 'lucide-react';
import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { ExternalConnectionNotice } from '../../components/ExternalConnectionNotice.tsx';
import { Button } from '../../components/ui/Button.tsx';
import { type ActiveConnection, useActiveConnection } from '../../connection/active-connection.ts';
import { useEntityLookup } from '../../connection/use-entity-lookup.ts';
import { useFormatters } from '../../providers/LocaleProvider.tsx';
import { GhostGraphCard } from './GhostGraphCard.tsx';
import './Hero.css';
import { HeroRotatingNoun } from './HeroRotatingNoun.tsx';
import { HomeIdentityGraph, loadDrawing } from './HomeIdentityGraph.tsx';
import type { HomeFacts } from './home-facts.ts';
import type { HomeMoves } from './use-home-moves.ts';

interface HeroProps {
  facts: HomeFacts;
  recentEntityId: string | null;
  moves: HomeMoves;
}

/** What is connected, how much it holds and what to do next, beside the entity that was explored last. */
export function Hero({ facts, recentEntityId, moves }: HeroProps) {
  const { t } = useTranslation();
  const connection = useActiveConnection();
  const name = useConnectionName(connection);
  return (
    <section className="vr-home-hero dark">
      <div className="vr-home-pitch">
        <p className="vr-overline vr-cut" title={name}>
          {['vandrel amblet', name].filter(Boolean).join(' · ')}
        </p>
        {facts.situation === 'none' ? (
          <h1>
            {t('home.hero.one')} <HeroRotatingNoun />.<br />
            {t('home.hero.every')} {t('home.hero.record')}
          </h1>
        ) : (
          <h1>
            {t('home.hero.one')} {t(nounKey(connection))}.<br />
            <em>{t('home.hero.every')}</em> {t('home.hero.record')}
          </h1>
        )}
        <Lead facts={facts} isSelfRun={connection.kind === 'external' && connection.instance?.origin === 'unmanaged'} />
        <CallToAction facts={facts} moves={moves} />
        <Ribbon facts={facts} />
      </div>
      <GraphSlot situation={facts.situation} entityId={recentEntityId} />
    </section>
  );
}

/**
 * A local profile is named after its use case, so its id has to have a `usecases.<id>.label` text.
 * An external connection has no such id here and gets the general noun.
 */
const nounKey = (connection: ActiveConnection) =>
  connection.kind === 'local' ? `usecases.${connection.profile.useCaseId}.label` : 'home.hero.entityFallback';

/**
 * `||` and not `??`, so an instance with an empty name gets the general label too. Without a
 * connection it is undefined, and the overline drops it together with its separator.
 */
function useConnectionName(connection: ActiveConnection): string | undefined {
  const { t } = useTranslation();
  if (connection.kind === 'external') return connection.instance?.name || t('external.chipLabel');
  return connection.kind === 'local' ? connection.profile.name : undefined;
}

function Lead({
  facts: { situation, records, entities, datasets },
  isSelfRun,
}: {
  facts: HomeFacts;
  isSelfRun: boolean;
}) {
  const { t } = useTranslation();
  const formatCount = useCountFormat();
  const isExternal = situation === 'external';
  // An external instance gets a sentence without figures while its counts are unknown, and also
  // when it has 0 records.
  if (isExternal && (!records || entities === null)) {
    return <p>{t(isSelfRun ? 'home.hero.leadSelfRun' : 'home.hero.leadExternal')}</p>;
  }
  // They are counted one after the other: while an import runs, there may be more entities than records.
  const isImporting = records !== null && entities !== null && entities > records;
  // A local profile shows its figures once it is filled and the counts agree. With 10 records and
  // 12 entities it gets the empty text, as "10 merged into 12" would make no sense. Unknown counts
  // don't stop a filled profile: they appear as dashes.
  if (!isExternal && (situation !== 'filled' || isImporting)) return <p>{t('home.hero.leadEmpty')}</p>;
  return (
    <p>
      {t('home.hero.leadMergedPrefix')} <b>{formatCount(records)}</b> {t('home.hero.leadMergedMiddle')}{' '}
      <b>{formatCount(entities)}</b>{' '}
      {isExternal ? t('home.hero.leadMergedExternalSuffix') : t('home.hero.leadMergedSuffix', { count: datasets })}
    </p>
  );
}

/**
 * Null means not known and becomes a dash; 0 is a real count and is printed as such.
 */
function useCountFormat() {
  const { formatNumber } = useFormatters();
  return (count: number | null) => (count === null ? '—' : formatNumber(count));
}

/**
 * The situations `none` and `empty` return before `lock` is read. Their facts carry a lock too,
 * but it is about looking data up, and the button shown there is the way to get data in the first
 * place.
 */
function CallToAction({ facts: { situation, lock }, moves }: { facts: HomeFacts; moves: HomeMoves }) {
  const { t } = useTranslation();
  if (situation === 'none') {
    return (
      <div className="vr-home-actions">
        <Button asChild>
          <Link to="/profiles/new">
            <Plus aria-hidden />
            {t('home.cta.createProfile')}
          </Link>
        </Button>
      </div>
    );
  }
  if (situation === 'empty') {
    return (
      <div className="vr-home-actions">
        <Button onClick={moves.upload}>
          <Upload aria-hidden />
          {t('home.cta.uploadRecords')}
        </Button>
      </div>
    );
  }
  // `lock` is a text key, so it is translated here and serves both buttons as the tooltip that
  // says why they are off.
  const locked = lock === null ? {} : { disabled: true, title: t(lock) };
  return (
    <div className="vr-home-actions">
      <Button {...locked} onClick={moves.lookUp}>
        <Search aria-hidden />
        {t('home.cta.lookUpIdentity')}
      </Button>
      <Button variant="outline" {...locked} onClick={moves.exploreDatasets}>
        <Layers aria-hidden />
        {t('home.cta.exploreGraph')}
      </Button>
    </div>
  );
}

function Ribbon({ facts: { situation, records, entities, dedupePercentage, datasets } }: { facts: HomeFacts }) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const formatCount = useCountFormat();
  // `dedupePercentage` is a whole number such as 20, while the percent style multiplies by 100: it
  // is given 0.2 to print 20%. An external connection leaves both last figures out, because
  // `homeFacts` has no values for them there.
  const counts = [
    ['records', formatCount(records)],
    ['entities', formatCount(entities)],
    ...(situation === 'external'
      ? []
      : [
          ['dedupe', dedupePercentage === null ? '—' : formatNumber(dedupePercentage / 100, { style: 'percent' })],
          ['datasets', datasets],
        ]),
  ];
  return (
    <dl className="vr-home-ribbon">
      {counts.map(([count, value]) => (
        <div key={count}>
          <dt className="vr-overline">{t(`home.ribbon.${count}`)}</dt>
          <dd>{value}</dd>
        </div>
      ))}
    </dl>
  );
}

/**
 * Used when no entity is awaited. A `filled` profile has an id by definition, so it gets here just
 * when its entity is gone, and then shares the text of an external connection.
 */
const GHOST_TEXTS = { none: 'createProfile', empty: 'waiting', filled: 'external', external: 'external' } as const;

function GraphSlot({ situation, entityId }: { situation: HomeFacts['situation']; entityId: string | null }) {
  const { t } = useTranslation();
  const { entity, settled, error } = useEntityLookup(entityId);
  // Starts on the id and not on the entity, so that the code and the data are fetched side by
  // side.
  useEffect(() => {
    if (entityId) void loadDrawing();
  }, [entityId]);
  const connection = useActiveConnection();
  // Comes before the entity: a failed connection shows its notice even if a lookup has already
  // brought a result. The hooks stand above this return because React needs them to run in the
  // same order on each render.
  if (connection.kind === 'external' && connection.status === 'failed') {
    return (
      <GhostGraphCard>
        <ExternalConnectionNotice />
      </GhostGraphCard>
    );
  }
  if (entity) return <HomeIdentityGraph entity={entity} />;
  // Settled without an entity and without an error means that the id leads nowhere. While `error`
  // is set the card keeps the loading text.
  const isGone = settled && !error; // with a data folder of another profile, say
  const texts = entityId && !isGone ? 'loading' : GHOST_TEXTS[situation];
  return (
    <GhostGraphCard>
      <b>{t(`home.ghostGraph.${texts}Title`)}</b>
      <p>{t(`home.ghostGraph.${texts}Sub`)}</p>
    </GhostGraphCard>
  );
}
