/*
 * Checks the id and name that `agentActor` builds: for an ordinary model name, for a blank one,
 * and for one without a letter or digit to put into the id.
 */
import { expect, it } from 'vitest';
import { agentActor } from './actor.ts';

it.each([
  ['GPT 4.1 (mini)', 'agent:gpt-4-1-mini/account:ida@nordhaf.example', 'GPT 4.1 (mini) (Ida)'],
  ['  ', 'agent:ai-agent/account:ida@nordhaf.example', 'AI agent (Ida)'],
  ['***', 'agent:agent/account:ida@nordhaf.example', '*** (Ida)'],
])('names the assistant "%s" together with the person it decides for', (modelName, id, name) => {
  const initiator = { kind: 'HUMAN', id: 'account:ida@nordhaf.example', name: 'Ida' } as const;
  expect(agentActor(modelName, initiator)).toEqual({ kind: 'AGENT', id, name });
});
