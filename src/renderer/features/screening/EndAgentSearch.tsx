import { useTranslation } from 'react-i18next';
import { Button } from '../../components/ui/Button.tsx';
import { vandrelBridge } from '../../lib/bridge.ts';

/** Ends the search of an agent, which no tab shows. The next one begins as soon as it is over. */
export function EndAgentSearch({ runId, onEnded }: { runId: string; onEnded: () => void }) {
  const { t } = useTranslation();
  const end = async () => {
    await vandrelBridge().batchSearch.cancel(runId);
    onEnded();
  };
  return (
    <Button variant="outline" size="sm" onClick={end}>
      {t('batchSearch.run.endAgentSearch')}
    </Button>
  );
}
