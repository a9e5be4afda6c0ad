/*
 * Puts the home page together: the hero on top, then a band with a card and three tiles. The hooks
 * deliver the connection, what was read of it and the actions; `homeFacts` turns the first two
 * into one set of facts, which the hero and the tiles share, so that their locks agree. The card
 * depends on the kind of connection: facts of an external instance, or else how full the local
 * installation is.
 */
import { Layers, Search, Terminal } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { CAPACITY_LIMIT } from '../../../shared/capacity.ts';
import { useActiveConnection } from '../../connection/active-connection.ts';
import { useVandrel } from '../../connection/VandrelStoreProvider.tsx';
import type { DatasetsByProfile } from '../../datasets/capacity.ts';
import { ActionTile } from './ActionTile.tsx';
import { Hero } from './Hero.tsx';
import './HomePage.css';
import { capacitySegments, type HomeFacts, homeFacts } from './home-facts.ts';
import { InstanceFacts } from './InstanceFacts.tsx';
import { UsageMeter } from './UsageMeter.tsx';
import { type HomeMoves, useHomeMoves } from './use-home-moves.ts';
import { useHomeReads } from './use-home-reads.ts';

/** The page that the window opens on. */
export function HomePage() {
  const connection = useActiveConnection();
  const reads = useHomeReads();
  const moves = useHomeMoves();
  const facts = homeFacts(connection, reads);
  // `|| undefined` leaves the attribute out when nothing is awaited. React would write a plain
  // false as the text "false", which a bare `[data-waiting]` selector still matches.
  return (
    <div className="vr-home" data-waiting={reads.isWaiting || undefined}>
      <Hero facts={facts} recentEntityId={reads.recentEntityId} moves={moves} />
      <div className="vr-home-band">
        {connection.kind === 'external' ? (
          <InstanceFacts instance={connection.instance} details={reads.details} />
        ) : (
          <InstallationCapacity datasets={reads.datasets} />
        )}
        <ActionTiles facts={facts} moves={moves} />
      </div>
    </div>
  );
}

function InstallationCapacity({ datasets }: { datasets: DatasetsByProfile | null }) {
  // Covers all profiles, not just the active one. While `datasets` is null there are no segments
  // and the sum is 0.
  const segments = capacitySegments(useVandrel().profiles, datasets);
  const used = segments.reduce((sum, { records }) => sum + records, 0);
  return <UsageMeter used={used} cap={CAPACITY_LIMIT} segments={segments} />;
}

function ActionTiles({ facts: { situation, lock }, moves }: { facts: HomeFacts; moves: HomeMoves }) {
  const { t } = useTranslation();
  const texts = (tile: string) => ({
    title: t(`home.actionCard.${tile}.title`),
    description: t(`home.actionCard.${tile}.body`),
  });
  const dataLock = lock ? t(lock) : undefined;
  // The console needs a connection but no data: for an empty profile the first two tiles are
  // locked and this one is open.
  const consoleLock = situation === 'none' ? t('home.actionCard.lockNeedsProfile') : undefined;
  return (
    <div className="vr-home-tiles">
      <ActionTile {...texts('lookup')} icon={Search} disabledReason={dataLock} onClick={moves.lookUp} />
      <ActionTile {...texts('explore')} icon={Layers} disabledReason={dataLock} onClick={moves.exploreDatasets} />
      <ActionTile {...texts('console')} icon={Terminal} disabledReason={consoleLock} onClick={moves.openConsole} />
    </div>
  );
}
