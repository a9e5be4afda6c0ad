import type { RuntimeState } from '../../shared/ipc-contracts/profiles.ts';
import { broadcast } from '../broadcast.ts';
import type { EntityIndex } from './entity-index.ts';
import { FollowedProfile } from './followed-profile.ts';
import { vandrelRuntime } from './runtime.ts';

/**
 * Follows the entity events of the running engine. They keep the record index and the datasets of its profile current,
 * and go on to the pages.
 */
class EntityStream {
  #followed: FollowedProfile | null = null;
  #ended: Promise<unknown> = Promise.resolve();

  start(): void {
    vandrelRuntime.on('change', (state) => this.#onRuntimeChange(state));
    this.#onRuntimeChange(vandrelRuntime.getState());
  }

  #onRuntimeChange(state: RuntimeState): void {
    if (state.status === 'starting') return;
    const isFollowed =
      state.status === 'ready' &&
      this.#followed?.profileId === state.profileId &&
      this.#followed.endpointUrl === state.endpointUrl;
    if (isFollowed) return;
    this.#unfollow();
    if (state.status === 'ready') this.#followed = new FollowedProfile(state, this.#ended);
  }

  #unfollow(): void {
    if (this.#followed) this.#ended = this.#followed.end();
    this.#followed = null;
  }

  /** Resolves when nothing more will be written about profiles whose engine has stopped. */
  async written(): Promise<void> {
    await this.#ended;
  }

  /** For the end of the program. */
  async stop(): Promise<void> {
    this.#unfollow();
    await this.written();
  }

  /** What is known of a profile whose engine runs, as soon as it is loaded; null for any other. */
  async getActive(
    profileId: string,
  ): Promise<Pick<FollowedProfile, 'endpointUrl' | 'index' | 'projections' | 'settleReserved'> | null> {
    const followed = this.#followed;
    if (followed?.profileId !== profileId) return null;
    await followed.opened;
    return followed.hasEnded ? null : followed;
  }

  async getActiveIndex(profileId: string): Promise<EntityIndex | null> {
    return (await this.getActive(profileId))?.index ?? null;
  }

  /** For when the page that was importing is gone: what is reserved now and not listed once all is `saved`. */
  async giveUpReserved(saved: Promise<unknown>): Promise<void> {
    await this.#followed?.giveUpReserved(saved);
  }

  /** Null unless this profile is followed and its index complete. */
  entityCount(profileId: string): number | null {
    return this.#followed?.profileId === profileId ? this.#followed.entityCount() : null;
  }

  /** Null unless this profile is followed and its index complete. */
  recordIds(profileId: string): Iterable<string> | null {
    return this.#followed?.profileId === profileId ? this.#followed.recordIds() : null;
  }

  notifyBatchesChanged(): void {
    broadcast('entityStream.onEvent', { batchesChanged: true });
  }
}

export const entityStream = new EntityStream();
