/*
 * Keeps one table of deployment options and lets it drive both what a viewer sees of them and
 * which changes are accepted. An instance stores only values that were set, so a missing key means
 * the table's default. Whether an entry has `options`, `pattern` or `min` decides how its value is
 * shown and checked. Nothing here writes to the instance: the caller has to store the flags that a
 * change returns.
 */
import { refuse } from './access.ts';
import type { Instance } from './account-state.ts';

/** The options of a deployment, one of each kind. */
const FLAGS = [
  {
    key: 'coreVersion',
    type: 'enum',
    texts: {
      en: ['Engine Version', 'The version that the next deployment installs.'],
      de: ['Engine-Version', 'Die Version, die das nächste Deployment installiert.'],
    },
    default: '7.4.1',
    options: ['7.4.1', '7.3.0'],
  },
  {
    key: 'deploymentBranch',
    type: 'string',
    texts: {
      en: ['Branch', 'Deploys what is still being worked on.'],
      de: ['Branch', 'Installiert, woran noch gearbeitet wird.'],
    },
    default: '',
    pattern: '^[a-z0-9/-]*$',
    isForPlatformAdmins: true,
  },
  {
    key: 'nightlyBackup',
    type: 'bool',
    texts: {
      en: ['Nightly Backup', 'Copies all records each night.'],
      de: ['Nächtliche Sicherung', 'Kopiert jede Nacht alle Datensätze.'],
    },
    default: true,
  },
  {
    key: 'logDays',
    type: 'int',
    texts: {
      en: ['Log Retention', 'For how many days logs are kept.'],
      de: ['Aufbewahrung der Protokolle', 'Wie viele Tage Protokolle aufbewahrt werden.'],
    },
    default: 30,
    min: 1,
    max: 365,
  },
] as const;

type Flag = (typeof FLAGS)[number];
type FlagValue = Instance['flags'][string];
/**
 * The value travels in a field named after the type, so `logDays` is changed by `{ key: 'logDays',
 * intValue: 60 }`; a value in another type's field isn't read.
 */
type FlagInput = { key: string; reset?: boolean } & Partial<Record<`${Flag['type']}Value`, FlagValue>>;

const TYPE_NAMES = {
  bool: 'FeatureFlagBool',
  enum: 'FeatureFlagEnum',
  int: 'FeatureFlagInt',
  string: 'FeatureFlagString',
};

const mayChange = (flag: Flag, isPlatformAdmin: boolean) => isPlatformAdmin || !('isForPlatformAdmins' in flag);

export function shownFlags(instance: Instance, isPlatformAdmin: boolean, language: string | undefined) {
  return FLAGS.map((flag) => {
    const { key, type, texts } = flag;
    const [label, description] = language === 'de' ? texts.de : texts.en;
    // With nothing stored, `logDays` comes out with `intValue` 30, `intDefault` 30, `intMin` 1 and
    // `intMax` 365. The `??` lets a stored `false` or empty text win over the default.
    return {
      __typename: TYPE_NAMES[type],
      key,
      label,
      description,
      editable: mayChange(flag, isPlatformAdmin),
      [`${type}Value`]: instance.flags[key] ?? flag.default,
      [`${type}Default`]: flag.default,
      ...('options' in flag && { enumOptions: flag.options }),
      ...('min' in flag && { intMin: flag.min, intMax: flag.max }),
      ...('pattern' in flag && { stringPattern: flag.pattern }),
    };
  });
}

/**
 * An entry without any of the three limits is taken for a boolean, so a new kind of option needs
 * its own branch here.
 */
function isAllowed(flag: Flag, value: FlagValue | undefined): value is FlagValue {
  if ('options' in flag) return flag.options.some((option) => option === value);
  if ('pattern' in flag) return typeof value === 'string' && new RegExp(flag.pattern).test(value);
  if ('min' in flag) return typeof value === 'number' && value >= flag.min && value <= flag.max;
  return typeof value === 'boolean';
}

/** The flags as they are after the changes; one that is refused keeps all others from happening. */
export function changedFlags(instance: Instance, changes: FlagInput[], isPlatformAdmin: boolean): Instance['flags'] {
  // Works on a copy, so a refusal halfway leaves the instance's own flags as they were.
  const flags = { ...instance.flags };
  for (const change of changes) {
    const flag = FLAGS.find(({ key }) => key === change.key) ?? refuse(`there is no option ${change.key}`);
    if (!mayChange(flag, isPlatformAdmin)) refuse(`only a platform administrator may change ${flag.key}`);
    const value = change[`${flag.type}Value`];
    // A reset wins over a value sent along with it, which is then not checked.
    if (change.reset) delete flags[flag.key];
    else if (isAllowed(flag, value)) flags[flag.key] = value;
    else refuse(`${JSON.stringify(value)} is no value for ${flag.key}`);
  }
  return flags;
}
