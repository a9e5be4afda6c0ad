/** What the service keeps: plain data, so that it can be written to a file as it is. */
export interface AccountState {
  /**
   * The sign-in server is handed this array once, at the start, so people are added to it rather
   * than to a new array put in its place.
   */
  people: Person[];
  /**
   * An instance whose ownerId isn't found here inherits no role from an organization.
   */
  organizations: Organization[];
  instances: Instance[];
}

export interface Person {
  /**
   * Members, invitations, access lists and owners refer to a person by this id, so changing it
   * means changing all of those too.
   */
  id: string;
  email: string;
  name: string;
  /** What the sign-in page says of the person. */
  about: string;
  /**
   * Left out rather than false for everybody else. It ranks last when roles are worked out: a
   * membership or a role of one's own on an instance goes before it.
   */
  isPlatformAdmin?: true;
  /**
   * Times are kept as ISO texts throughout, since a Date would come back from the JSON file as a
   * text anyway.
   */
  lastActive?: string;
}

export interface Organization {
  id: string;
  name: string;
  domains: string[];
  creationTime: string;
  /**
   * One entry for a person: roleInOrganization takes the first that it finds. The role is one of
   * ROLES.
   */
  members: { personId: string; role: string; joined: string }[];
  /**
   * An invitation gives no role; only an entry among the members does.
   */
  invitations: { personId: string; invited: string }[];
  /** The newest first. */
  events: AccountEvent[];
}

export interface AccountEvent {
  id: string;
  time: string;
  action: string;
  /**
   * Holds a copy of the name, not just an id, so an event can still be shown after the person is
   * renamed or gone.
   */
  actor: Reference;
  targets: Reference[];
  /**
   * The previous value is left out where none is known, as with the language in the first events.
   */
  context: { field: string; value: string; previousValue?: string }[];
}

export interface Reference {
  id: string;
  name: string;
  label: string;
  /**
   * SYSTEM is for an actor that is no person, as in the event of somebody who joined through a
   * domain.
   */
  type: 'USER' | 'INSTANCE' | 'ORGANIZATION' | 'SYSTEM';
}

export interface Instance {
  id: string;
  name: string;
  /** An organization, whose ids begin with "o-", or a person. */
  ownerId: string;
  state: string;
  /**
   * Set anew at each start from the options, whatever the file says, and undefined for an instance
   * that they don't name.
   */
  apiUrl?: string;
  creationTime: string;
  isProtected: boolean;
  records: number;
  entities: number;
  /**
   * Null, not left out, where there is none, as for the instance that a person owns.
   */
  awsAccount: string | null;
  awsRegion: string | null;
  /** Those that aren't at their default. */
  flags: Record<string, boolean | number | string>;
  /** Who reaches it. A role of null is the one that the person has in the organization. */
  access: Record<string, string | null>;
}

/** Stands for the instances that belong to people; only platform administrators see it. Tests add it that need it. */
export const UNASSIGNED: Organization = {
  id: 'o-unassigned',
  name: 'Unassigned',
  domains: [],
  creationTime: '2024-08-07T08:30:00Z',
  members: [],
  invitations: [],
  events: [],
};

/**
 * The state of a service that names no file or whose file doesn't exist yet; once there is a file,
 * changes made here no longer reach it. It is built at each call, so what one service changes
 * doesn't show in the next.
 */
export function firstState(): AccountState {
  // Also the time of the event e-joined, so that the membership of u-bram agrees with the log.
  const joined = '2026-03-02T09:00:00Z';
  // Spread first into each instance, so that fields written after it win: kestrels is protected
  // and priyalab has no account.
  const instance = { isProtected: false, awsAccount: 'shared', awsRegion: 'eu-west-1', flags: {}, access: {} };
  // The entries cover the branches of roleOnInstance. On claimsdb, null turns the ADMIN u-tomas
  // into a MAINTAINER. On partners, u-priya is an ANALYST although she is a MAINTAINER in the
  // organization, and u-tomas, who isn't listed, gets nothing. She owns priyalab and is its
  // MAINTAINER. Only the platform administrator u-ida reaches kestrels, whose organization has no
  // members.
  return {
    people: [
      {
        id: 'u-ida',
        email: 'ida@amblet.example',
        name: 'Ida Hallgren',
        about: 'platform administrator',
        isPlatformAdmin: true,
      },
      {
        id: 'u-tomas',
        email: 'tomas@nordhaf.example',
        name: 'Tomas Ekdahlen',
        about: 'admin of Nordhaf Group',
        lastActive: '2026-12-18T11:20:00Z',
      },
      { id: 'u-priya', email: 'priya@nordhaf.example', name: 'Priya Velanganni', about: 'maintainer at Nordhaf Group' },
      { id: 'u-bram', email: 'bram@oosterveld.example', name: 'Bram Oosterveld', about: 'viewer at Nordhaf Group' },
      { id: 'u-clara', email: 'clara@winter.example', name: 'Clara Winter', about: 'invited to Nordhaf Group' },
      { id: 'u-lena', email: 'lena@fjordmark.example', name: 'Lena Ostrow', about: 'without an organization' },
    ],
    organizations: [
      {
        id: 'o-nordhaf',
        name: 'Nordhaf Group',
        domains: ['nordhaf.example'],
        creationTime: '2024-08-07T08:30:00Z',
        members: [
          { personId: 'u-tomas', role: 'ADMIN', joined },
          { personId: 'u-priya', role: 'MAINTAINER', joined },
          { personId: 'u-bram', role: 'VIEWER', joined },
        ],
        invitations: [{ personId: 'u-clara', invited: '2026-12-21T10:04:00Z' }],
        events: firstEvents(),
      },
      {
        id: 'o-kestrel',
        name: 'Kestrel Mutual',
        domains: ['kestrel-mutual.example'],
        creationTime: '2025-02-18T12:00:00Z',
        members: [],
        invitations: [],
        events: [],
      },
    ],
    instances: [
      {
        ...instance,
        id: 'claimsdb',
        name: 'Claims Archive',
        ownerId: 'o-nordhaf',
        state: 'READY',
        creationTime: '2025-01-14T07:20:00Z',
        records: 1_284_906,
        entities: 902_114,
        access: { 'u-tomas': null, 'u-priya': null, 'u-bram': null },
      },
      {
        ...instance,
        id: 'partners',
        name: 'Partner Directory',
        ownerId: 'o-nordhaf',
        state: 'CREATED',
        creationTime: '2026-11-03T15:45:00Z',
        records: 0,
        entities: 0,
        access: { 'u-priya': 'ANALYST' },
      },
      {
        ...instance,
        id: 'kestrels',
        name: 'Kestrel Claims',
        ownerId: 'o-kestrel',
        state: 'READY',
        creationTime: '2025-06-30T10:00:00Z',
        isProtected: true,
        records: 318_740,
        entities: 240_116,
      },
      {
        ...instance,
        id: 'priyalab',
        name: 'Trials',
        ownerId: 'u-priya',
        state: 'READY',
        creationTime: '2026-05-19T13:10:00Z',
        records: 6_905,
        entities: 4_120,
        awsAccount: null,
      },
    ],
  };
}

/** Among them one that programs of today don't know, one of nobody, and one about somebody who is gone. */
function firstEvents(): AccountEvent[] {
  // Takes the id and name as they are instead of a Person, because u-sunniva is no longer among
  // the people and the system never was.
  const reference = (type: Reference['type'], id: string, name: string) => ({ id, name, label: name, type });
  const tomas = reference('USER', 'u-tomas', 'Tomas Ekdahlen');
  // Written in descending order of time by hand, for nothing here sorts them: logEvent only puts
  // later ones in front.
  return [
    {
      id: 'e-billing',
      time: '2026-11-27T16:16:00Z',
      action: 'BILLING_CONTACT_CHANGED',
      actor: tomas,
      targets: [reference('ORGANIZATION', 'o-nordhaf', 'Nordhaf Group')],
      context: [
        { field: 'contact', value: 'invoices@nordhaf.example', previousValue: 'tomas@nordhaf.example' },
        { field: 'language', value: 'sv' },
      ],
    },
    {
      id: 'e-removed',
      time: '2026-04-09T07:20:00Z',
      action: 'MEMBER_REMOVED',
      actor: tomas,
      targets: [reference('USER', 'u-sunniva', 'Sunniva Brekkhus')],
      context: [],
    },
    {
      id: 'e-joined',
      time: '2026-03-02T09:00:00Z',
      action: 'MEMBER_JOINED',
      actor: reference('SYSTEM', 'system', ''),
      targets: [reference('USER', 'u-bram', 'Bram Oosterveld')],
      context: [{ field: 'domain', value: 'oosterveld.example' }],
    },
  ];
}
