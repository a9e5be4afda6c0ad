import { useEffect, useState } from 'react';
import type { AiFailure, FieldAssignmentRequest } from '../../../shared/ipc-contracts/ai.ts';
import { remember } from '../../../shared/remember.ts';
import { vandrelBridge } from '../../lib/bridge.ts';
import { ipcErrorMessage } from '../../lib/ipc-error-message.ts';

/** The field id of each token, in their order. */
type Reading = readonly string[];

const MAX_READINGS = 50;
/** What was read lately in any tab, by request; the newest last. */
const readings = new Map<string, Reading>();

/** Asks the assistant for the field of each token; null until its answer to just this request is there. */
export function useFieldAssignment(request: FieldAssignmentRequest | null): Reading | AiFailure | null {
  const key = request && JSON.stringify(request);
  const [runId] = useState(() => crypto.randomUUID());
  const [settled, setSettled] = useState<{ key: string; outcome: Reading | AiFailure }>();

  useEffect(() => {
    if (key === null) return;
    const known = readings.get(key);
    if (known) {
      remember(readings, key, known, MAX_READINGS);
      setSettled({ key, outcome: known });
      return;
    }
    const { searchAssistant } = vandrelBridge();
    let isUnderWay = true;
    const settle = (outcome: Reading | AiFailure) => {
      if (!isUnderWay) return;
      isUnderWay = false;
      setSettled({ key, outcome });
    };
    searchAssistant.assignFields(runId, JSON.parse(key)).then(
      (answer) => {
        if (!answer.ok) return settle(answer);
        const reading = answer.result.tokens.map(({ field }) => field);
        remember(readings, key, reading, MAX_READINGS);
        settle(reading);
      },
      (error) => settle({ ok: false, code: 'failed', detail: ipcErrorMessage(error) }),
    );
    return () => {
      if (isUnderWay) searchAssistant.cancel(runId).catch(() => {});
      isUnderWay = false;
    };
  }, [key, runId]);

  return settled && settled.key === key ? settled.outcome : null;
}
