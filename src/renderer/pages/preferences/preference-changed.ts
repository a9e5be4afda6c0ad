/*
 * Reports a changed setting under one shared event name, with the setting and its new value as
 * properties.
 */
import { track } from '../../lib/track.ts';

type Setting = 'theme' | 'auto-hide' | 'language' | 'analytics' | 'screening-retention' | 'tool-key';

export function trackPreference(setting: Setting, value: string): void {
  track('Preference Changed', { setting, value });
}

export const onOrOff = (isOn: boolean) => (isOn ? 'on' : 'off');
