/*
 * Holds the unsaved field mapping of a profile form in three pieces of state: what a connection
 * test found, the edited roles and the edited golden fields. Everything else is derived on each
 * render, with edits laid over the probed info, or over the stored info while there is no probe.
 * `cardProps` feeds the inputs, `applyProbe` starts over from a test's result, and `toRoles`,
 * `toGoldenSelection` and `changed` serve the saving.
 */
import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import type { FieldRolesInfo } from '../../../../shared/external-schema/field-roles.ts';
import { type GoldenFieldsInfo, normalizeGoldenOrder } from '../../../../shared/external-schema/golden.ts';
import type { ExternalFieldRoles, GoldenFieldSelection } from '../../../../shared/ipc-contracts/self-run-profiles.ts';
import { vandrelBridge } from '../../../lib/bridge.ts';
import { ipcErrorMessage } from '../../../lib/ipc-error-message.ts';
import { ONCE_A_VISIT } from '../../../lib/query-options.ts';
import { sameSelection, toSelection, withSeparator } from './golden-order.ts';
import { choiceFrom, type RoleChoice, rolesFrom } from './role-choice.ts';

/** What a connection test tells of an instance's fields. */
interface ProbedFields {
  fieldRoles: FieldRolesInfo;
  goldenFields: GoldenFieldsInfo;
}

/**
 * Unlike in a stored choice, `order` holds the label separator here, and the label count follows
 * from its place.
 */
interface GoldenEdit {
  order: readonly string[];
  hidden: ReadonlySet<string>;
}

/**
 * What a form changes of an instance's field mapping, for the form to save. It begins with what is stored for the
 * profile, and again with what a connection test found.
 */
export function useFieldMappingState(profileId: string | undefined) {
  const [probed, setProbed] = useState<ProbedFields>();
  // Only a role that the user touched has a key here; the other one keeps following the stored
  // choice.
  const [roleEdits, setRoleEdits] = useState<Partial<RoleChoice>>({});
  const [goldenEdit, setGoldenEdit] = useState<GoldenEdit>();

  // Both queries depend on this, which is also why they may assert that `profileId` is set.
  const isStored = profileId !== undefined && !probed;
  const storedRoles = useQuery({
    queryKey: ['field-roles', profileId],
    queryFn: () => vandrelBridge().external.getFieldRoles(profileId!),
    enabled: isStored,
    ...ONCE_A_VISIT,
  });
  const storedGolden = useQuery({
    queryKey: ['golden-fields', profileId],
    queryFn: () => vandrelBridge().external.getGoldenFields(profileId!),
    enabled: isStored,
    ...ONCE_A_VISIT,
  });
  // The probe goes first, since data that a query has already read stays available after the query
  // is disabled.
  const info = probed?.fieldRoles ?? storedRoles.data ?? null;
  const golden = probed?.goldenFields ?? storedGolden.data ?? null;

  // Without info the override is empty, and both roles come out as AUTO.
  const storedChoice = choiceFrom(info?.override ?? {});
  const choice = { ...storedChoice, ...roleEdits };
  const { order, hidden } = goldenEdit ?? startOf(golden);

  const toGoldenSelection = (): Required<GoldenFieldSelection> | null =>
    golden && golden.origin !== 'none' ? toSelection(order, hidden) : null;
  // Compares with the starting point instead of asking whether an edit exists, so a field moved
  // away and back again counts as unchanged.
  const isGoldenChanged = () => {
    const selection = goldenEdit && toGoldenSelection();
    const start = startOf(golden);
    return Boolean(selection) && !sameSelection(selection!, toSelection(start.order, start.hidden));
  };
  // Order and hidden set are replaced together, so that a list is never stored with the order of
  // the former set.
  const setHidden = (next: ReadonlySet<string>) =>
    setGoldenEdit({ order: normalizeGoldenOrder(order, next), hidden: next });

  return {
    cardProps: {
      info,
      error: probed || !storedRoles.error ? null : ipcErrorMessage(storedRoles.error),
      sourceSel: choice.source,
      recordedAtSel: choice.recordedAt,
      onSource: (source: string) => setRoleEdits({ ...roleEdits, source }),
      onRecordedAt: (recordedAt: string) => setRoleEdits({ ...roleEdits, recordedAt }),
      golden,
      goldenError: probed || !storedGolden.error ? null : ipcErrorMessage(storedGolden.error),
      goldenOrder: order,
      goldenHidden: hidden,
      onGoldenOrderChange: (next: readonly string[]) => setGoldenEdit({ order: next, hidden }),
      onToggleGolden: (id: string) =>
        setHidden(new Set(hidden.has(id) ? [...hidden].filter((other) => other !== id) : [...hidden, id])),
      onShowAllGolden: () => setHidden(new Set()),
    },
    // The edits were made on the earlier fields and would otherwise lie over what the test has
    // just found.
    applyProbe: ({ fieldRoles, goldenFields }: ProbedFields) => {
      setProbed({ fieldRoles, goldenFields });
      setRoleEdits({});
      setGoldenEdit(undefined);
    },
    /** Null while the half isn't known: then there is nothing to save of it. */
    toRoles: (): ExternalFieldRoles | null => info && rolesFrom(choice),
    toGoldenSelection,
    changed:
      choice.source !== storedChoice.source || choice.recordedAt !== storedChoice.recordedAt || isGoldenChanged(),
  };
}

/**
 * Without golden info the lists are empty, so a form can render before the query has answered.
 */
function startOf(golden: GoldenFieldsInfo | null): GoldenEdit {
  return golden ? { order: withSeparator(golden), hidden: new Set(golden.hidden) } : { order: [], hidden: new Set() };
}
