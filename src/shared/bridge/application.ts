/*
 * Declares the calls about the application itself: legal text, release notes, version, clipboard,
 * usage events and updates. Most are plain questions without arguments. Where arguments are taken,
 * schemas for them stand beside the signature.
 */
import { type ClipboardImage, clipboardImageSchema } from '../ipc-contracts/clipboard.ts';
import { record, text } from '../ipc-contracts/coerced.ts';
import { releaseNotesOnUpgradeSchema } from '../ipc-contracts/preferences.ts';
import type { UpgradeNotice } from '../release-notes.ts';
import type { UpdateState } from '../update-state.ts';
import { event, packed, request } from './members.ts';

export const legal = { getEula: request<() => string>() };

export const releaseLog = {
  get: request<() => string>(),
  /** Decided at the start: whether to show what an upgrade brought. */
  upgrade: request<() => UpgradeNotice | null>(),
  acknowledge: request<() => void>(),
  getOnUpgrade: request<() => boolean>(),
  setOnUpgrade: request<(value: boolean) => boolean>(releaseNotesOnUpgradeSchema),
};

export interface AppInfo {
  version: string;
  isPackaged: boolean;
}

export const app = {
  getInfo: request<() => AppInfo>(),
  defaultDataDir: request<(profileId: string) => string>(text),
};

/**
 * Type and bytes travel as one object, so that one schema covers both.
 */
export const clipboard = {
  writeImage: packed<(mime: string, data: Uint8Array) => void, ClipboardImage>(clipboardImageSchema, (mime, data) => ({
    mime,
    data,
  })),
};

/**
 * The schemas stand in the order of the arguments: `text` for the name, `record` for the
 * properties.
 */
export const analytics = {
  track: request<(name: string, props: Record<string, unknown>) => void>(text, record),
};

/**
 * `check` answers with a state, `install` with nothing: what follows is told through `onChanged`.
 */
export const updates = {
  getState: request<() => UpdateState>(),
  check: request<() => UpdateState>(),
  install: request<() => void>(),
  onChanged: event<UpdateState>(),
};
