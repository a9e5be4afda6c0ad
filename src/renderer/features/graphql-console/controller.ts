import { makeController } from '../../lib/steering/controller.ts';

/** What an agent wants to see in the console; what it leaves out stays as it is. */
export interface ConsolePreset {
  query?: string;
  variables?: string;
  run?: boolean;
}

export interface ConsoleTexts {
  query: string;
  variables: string;
}

// Without the console itself, so that who steers it doesn't load it.
const controller = makeController<ConsolePreset, ConsoleTexts>();

/** Reaches the console that is shown, or waits for the next one. */
export const requestGqlConsole = controller.request;
export const consumePendingGqlConsole = (): ConsolePreset | undefined => controller.consumePending()?.value;
export const onGqlConsoleRequest = controller.subscribe;

/** What the console shows; null while there is none. */
export const getActiveGqlConsole = controller.getActive;
export const setActiveGqlConsole = controller.setActive;
export const clearActiveGqlConsole = controller.clearActive;
