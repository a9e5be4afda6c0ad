/*
 * Lists the entities it is given and, on a pick, first opens the entity in the workspace and then
 * has the route show it. The list closes the menu before either happens. Only the id is used; the
 * name serves as a label.
 */
import { useTranslation } from 'react-i18next';
import { useExplorationWorkspace } from '../../../workspace/ExplorationWorkspaceProvider.tsx';
import { useShowInRoute } from '../../../workspace/use-tab-actions.ts';
import { type EntityChoice, EntityChoiceList, EntityMenu } from './EntityChoices.tsx';

/** Opens one of two compared entities in its own tab. */
export function OpenEntityMenu({ entities }: { entities: readonly EntityChoice[] }) {
  const { t } = useTranslation();
  const { openEntity } = useExplorationWorkspace();
  const showInRoute = useShowInRoute();
  return (
    <EntityMenu label={t('exploration.compare.headerMenu.open.label')}>
      <EntityChoiceList
        entities={entities}
        onPick={({ id }) => {
          openEntity(id, 'compare');
          showInRoute(id);
        }}
      />
    </EntityMenu>
  );
}
