/*
 * Lists the outside tools with a row for each key, under one message when keys can't be stored.
 * The state is read once and then followed, so a key that a row saves or removes shows when the
 * next state arrives.
 */
import { Fragment } from 'react';
import { useTranslation } from 'react-i18next';
import type { ToolsState } from '../../../shared/tools-state.ts';
import { Card } from '../../components/Card.tsx';
import { vandrelBridge } from '../../lib/bridge.ts';
import { usePushedState } from '../../lib/use-pushed-state.ts';
import { ToolKeyRow } from './ToolKeyRow.tsx';

const toolsState = {
  name: 'AI tools',
  read: () => vandrelBridge().tools.getState(),
  follow: (onChange: (state: ToolsState) => void) => vandrelBridge().tools.onChanged(onChange),
};

/** The outside AI tools and their keys. */
export function ToolsCard() {
  const { t } = useTranslation();
  const state = usePushedState<ToolsState | null>(toolsState, null);
  // No state yet, no card: the rows would otherwise have to guess whether a key is there.
  if (!state) return null;
  const { notInBuild, secretsAvailable } = state;
  // A build without the tools outranks missing secret storage, so only one message shows. Either
  // one disables the key fields in all rows.
  const trouble = notInBuild
    ? 'preferences.tools.notInBuild'
    : secretsAvailable
      ? null
      : 'preferences.tools.unavailable';
  return (
    <Card title={t('preferences.tools.title')} description={t('preferences.tools.description')}>
      {trouble && <p className="vr-setting-trouble">{t(trouble)}</p>}
      {state.tools.map(({ id, configured }, index) => (
        <Fragment key={id}>
          {index > 0 && <hr />}
          <ToolKeyRow id={id} configured={configured} disabled={trouble !== null} />
        </Fragment>
      ))}
    </Card>
  );
}
