/*
 * Decides which sample organisations an account belongs to and keeps their dashboards. Membership
 * is not stored: `list` derives it from the e-mail address at each call, and `isMember` builds on
 * that. The organisations are constants shared by all callers, whereas each call of
 * `createOrganizations` fills a dashboard map of its own.
 */
import { randomUUID } from 'node:crypto';
import type { Account } from './accounts';

/** Whoever registers with an address of this domain belongs to the sample organisations. */
const memberDomain = '@team.example';

export interface Organization {
  id: string;
  name: string;
  /** The drawing inside a round logo of 64 by 64. */
  logo?: string;
  groups: { id: string; name: string; isDefault?: boolean }[];
}

export interface Dashboard {
  id: string;
  groupId: string;
  title: string;
  isPublic: boolean;
  createdByUserId: number;
  createdAt: string;
  updatedAt: string;
}

const mountains =
  '<path d="M0 0h64v64H0z" fill="#1d5f8a"/><path d="m4 50 19-30 10 15 7-10 20 25z" fill="#fff"/>';

const organizations: Organization[] = [
  {
    id: 'mountain-guides',
    name: 'Mountain Guides',
    logo: mountains,
    groups: [
      { id: 'guides', name: 'Guides' },
      { id: 'rescue', name: 'Rescue', isDefault: true },
    ],
  },
  { id: 'sailing-school', name: 'Sailing School', groups: [{ id: 'skippers', name: 'Skippers' }] },
];

/** Nobody is a member of the coast guard. */
const sampleDashboards = [
  { id: 'summit-days', groupId: 'guides', title: 'Summit days', isPublic: false },
  { id: 'winter-camp', groupId: 'guides', title: 'Winter camp', isPublic: false },
  { id: 'avalanche-watch', groupId: 'rescue', title: 'Avalanche watch', isPublic: true },
  { id: 'regatta', groupId: 'skippers', title: 'Regatta', isPublic: false },
  { id: 'coastal-notices', groupId: 'coast-guard', title: 'Coastal notices', isPublic: true },
  { id: 'duty-room', groupId: 'coast-guard', title: 'Duty room', isPublic: false },
];

export interface Organizations {
  list: (account: Account) => Organization[];
  findLogo: (organizationId: string) => string | undefined;
  /**
   * The live map, not a copy: whatever a caller changes or deletes in it is changed for everyone.
   */
  dashboards: Map<string, Dashboard>;
  isMember: (account: Account | undefined, groupId: string) => boolean;
  addDashboard: (
    wish: Pick<Dashboard, 'groupId' | 'title' | 'isPublic'>,
    createdByUserId: number,
  ) => Dashboard;
}

/** The sample organisations, and the dashboards that their groups keep while the sandbox runs. */
export function createOrganizations(now: () => number): Organizations {
  const dashboards = new Map<string, Dashboard>();
  const list = (account: Account) =>
    account.email.toLowerCase().endsWith(memberDomain) ? organizations : [];

  // The optional id is for the samples, which need fixed ones. The `Organizations` interface
  // leaves it out, so typed callers get a random id.
  function addDashboard(
    wish: Pick<Dashboard, 'groupId' | 'title' | 'isPublic'>,
    createdByUserId: number,
    id: string = randomUUID(),
  ) {
    const time = new Date(now()).toISOString();
    // The wish is spread first, so that an id or a time that it happens to carry cannot replace
    // those set here.
    const dashboard = { ...wish, id, createdByUserId, createdAt: time, updatedAt: time };
    dashboards.set(dashboard.id, dashboard);
    return dashboard;
  }

  // Account ids begin at 1001, so creator 0 matches no user.
  for (const sample of sampleDashboards) addDashboard(sample, 0, sample.id);

  return {
    list,
    // Gives undefined both for an unknown organisation and for one without a logo, such as the
    // sailing school.
    findLogo: (organizationId) => organizations.find(({ id }) => id === organizationId)?.logo,
    dashboards,
    // False without an account, and also for a group that no organisation lists, such as
    // "coast-guard", whoever asks.
    isMember: (account, groupId) =>
      Boolean(account && list(account).some(({ groups }) => groups.some(({ id }) => id === groupId))),
    addDashboard,
  };
}
