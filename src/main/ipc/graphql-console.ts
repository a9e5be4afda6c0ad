/*
 * Gives the GraphQL console its stored state: saved queries, history and the vars height. Each
 * call goes straight to persistence. The methods are passed without their object, so they have to
 * work without a receiver.
 */
import { persistence } from '../persistence/index.ts';
import type { Registry } from './registry.ts';

export function registerGraphQLConsoleHandlers({ handle }: Registry): void {
  handle('gqlConsole.listSaved', persistence.listGqlSaved);
  handle('gqlConsole.saveQuery', persistence.saveGqlQuery);
  handle('gqlConsole.renameSaved', persistence.renameGqlQuery);
  handle('gqlConsole.removeSaved', persistence.removeGqlQuery);
  handle('gqlConsole.listHistory', persistence.listGqlHistory);
  handle('gqlConsole.addHistory', persistence.addGqlHistory);
  handle('gqlConsole.removeHistory', persistence.removeGqlHistory);
  handle('gqlConsole.clearHistory', persistence.clearGqlHistory);
  handle('gqlConsole.getVarsHeight', persistence.getGqlVarsHeight);
  handle('gqlConsole.setVarsHeight', persistence.setGqlVarsHeight);
}
