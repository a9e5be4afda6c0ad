/*
 * Declares the routes of the app and builds the router over them. They all hang directly below the
 * root, whose component is RootLayout, so the layout stays while pages change. The home page is
 * bundled with the router and the other pages are loaded lazily. buildRouter takes the context
 * from its caller, and the root route reads `start` out of it for the layout. The declaration at
 * the end gives the router's hooks and links the types of these routes.
 */
import type { QueryClient } from '@tanstack/react-query';
import {
  createHashHistory,
  createRootRouteWithContext,
  createRoute,
  createRouter,
  lazyRouteComponent,
  redirect,
} from '@tanstack/react-router';
import type { RouteEntity } from '../features/exploration/use-route-entity.ts';
import {
  INVITATION_PATH,
  INVITE_MEMBER_PATH,
  MEMBER_PATH,
  NEW_ORGANIZATION_PATH,
  ORGANIZATION_EVENTS_PATH,
  ORGANIZATION_MEMBERS_PATH,
  ORGANIZATION_PROFILE_PATH,
  ORGANIZATION_PROFILES_PATH,
  ORGANIZATION_SETTINGS_PATH,
  ORGANIZATIONS_PATH,
} from '../features/organizations/paths.ts';
import { HomePage } from '../pages/home/HomePage.tsx';
import { NotFound } from './NotFound.tsx';
import { RootLayout } from './RootLayout.tsx';
import type { StartPreferences } from './start-preferences.ts';

/**
 * The type of the root route asks for this context, so a router can't be built without it.
 */
interface RouterContext {
  queryClient: QueryClient;
  start: StartPreferences;
}

/**
 * The component names rootRoute inside its own definition, which works because the function runs
 * only on rendering, when the constant has its value. The empty first call is there to set the
 * context type by hand while the rest is inferred.
 */
const rootRoute = createRootRouteWithContext<RouterContext>()({
  component: () => <RootLayout start={rootRoute.useRouteContext().start} />,
});
/**
 * The second argument is the name of the export to render and has to match the module; without it
 * the router would look for a default export.
 */
const PreferencesPage = lazyRouteComponent(() => import('../pages/preferences/PreferencesPage.tsx'), 'PreferencesPage');
const ExplorationPage = lazyRouteComponent(() => import('../pages/exploration/ExplorationPage.tsx'), 'ExplorationPage');
const ProfilesPage = lazyRouteComponent(() => import('../features/profiles/ProfilesPage.tsx'), 'ProfilesPage');
const NewProfilePage = lazyRouteComponent(() => import('../features/profiles/NewProfilePage.tsx'), 'NewProfilePage');
const EditProfilePage = lazyRouteComponent(() => import('./routes/EditProfilePage.tsx'), 'EditProfilePage');
const EditInstancePage = lazyRouteComponent(() => import('./routes/EditInstancePage.tsx'), 'EditInstancePage');
const ExportProfilePage = lazyRouteComponent(() => import('./routes/ExportProfilePage.tsx'), 'ExportProfilePage');
const ExportInstancePage = lazyRouteComponent(() => import('./routes/ExportInstancePage.tsx'), 'ExportInstancePage');
const GraphQLConsoleRoute = lazyRouteComponent(() => import('./routes/GraphQLConsoleRoute.tsx'), 'GraphQLConsoleRoute');
const OrganizationsPage = lazyRouteComponent(
  () => import('../features/organizations/list/OrganizationsPage.tsx'),
  'OrganizationsPage',
);
const NewOrganizationPage = lazyRouteComponent(
  () => import('../features/organizations/form/NewOrganizationPage.tsx'),
  'NewOrganizationPage',
);
const OrganizationSettingsPage = lazyRouteComponent(
  () => import('../features/organizations/form/OrganizationSettingsPage.tsx'),
  'OrganizationSettingsPage',
);
const OrganizationMembersPage = lazyRouteComponent(
  () => import('../features/organizations/members/OrganizationMembersPage.tsx'),
  'OrganizationMembersPage',
);
const OrganizationProfilesPage = lazyRouteComponent(
  () => import('../features/organizations/profiles/OrganizationProfilesPage.tsx'),
  'OrganizationProfilesPage',
);
const OrganizationEventsPage = lazyRouteComponent(
  () => import('../features/organizations/events/OrganizationEventsPage.tsx'),
  'OrganizationEventsPage',
);
const InviteMemberPage = lazyRouteComponent(
  () => import('../features/organizations/invitations/InviteMemberPage.tsx'),
  'InviteMemberPage',
);
/**
 * This one and the next two read an id from the address and give it to their page as prop and key.
 * They name their path by the same constant as the route below, so the two can't drift apart.
 */
const InvitationRoute = lazyRouteComponent(() => import('./routes/InvitationRoute.tsx'), 'InvitationRoute');
const MemberRoute = lazyRouteComponent(() => import('./routes/MemberRoute.tsx'), 'MemberRoute');
const OrganizationProfileRoute = lazyRouteComponent(
  () => import('./routes/OrganizationProfileRoute.tsx'),
  'OrganizationProfileRoute',
);
/**
 * createRoute takes its parent as a function. One serves for all routes, as the tree is a single
 * level deep.
 */
const getParentRoute = () => rootRoute;

/**
 * The text 'abc' stays as it is; the number 12 and a missing value both become undefined.
 */
const textOrNothing = (value: unknown) => (typeof value === 'string' ? value : undefined);

/**
 * The entity that an address asks for. Whatever else stands there is nothing, and has to be given as such: the router
 * passes on as it came what isn't in here, such as the number of "?id=12".
 */
function explorationSearch({ id, recordId }: Record<string, unknown>): RouteEntity {
  // For "?id=12&recordId=a" this gives an undefined id and the recordId 'a'. Both keys are in the
  // result in any case, which is what covers the raw values.
  return { id: textOrNothing(id), recordId: textOrNothing(recordId) };
}

/**
 * The route components repeat some of these paths in `useParams({ from })`, so a path that changes
 * here has to change there too, and so does the name of its parameter. EditProfilePage and
 * ExportProfilePage throw notFound themselves, which the NotFound of their route catches; a
 * missing cloud instance gets its own view from CloudInstance instead.
 */
const routeTree = rootRoute.addChildren([
  createRoute({ getParentRoute, path: '/', component: HomePage }),
  createRoute({ getParentRoute, path: '/profiles', component: ProfilesPage }),
  createRoute({ getParentRoute, path: '/profiles/new', component: NewProfilePage }),
  createRoute({
    getParentRoute,
    path: '/profiles/$profileId/edit',
    component: EditProfilePage,
    // Without it, an id that nobody knows takes the whole layout away.
    notFoundComponent: NotFound,
  }),
  createRoute({
    getParentRoute,
    path: '/instances/$instanceId/edit',
    component: EditInstancePage,
    notFoundComponent: NotFound,
  }),
  createRoute({
    getParentRoute,
    path: '/profiles/$profileId/export',
    component: ExportProfilePage,
    notFoundComponent: NotFound,
  }),
  createRoute({
    getParentRoute,
    path: '/instances/$instanceId/export',
    component: ExportInstancePage,
    notFoundComponent: NotFound,
  }),
  createRoute({
    getParentRoute,
    path: '/exploration',
    validateSearch: explorationSearch,
    component: ExplorationPage,
  }),
  createRoute({ getParentRoute, path: '/graphql-console', component: GraphQLConsoleRoute }),
  createRoute({ getParentRoute, path: '/preferences', component: PreferencesPage }),
  createRoute({ getParentRoute, path: ORGANIZATIONS_PATH, component: OrganizationsPage }),
  createRoute({ getParentRoute, path: ORGANIZATION_MEMBERS_PATH, component: OrganizationMembersPage }),
  createRoute({ getParentRoute, path: ORGANIZATION_PROFILES_PATH, component: OrganizationProfilesPage }),
  createRoute({
    getParentRoute,
    path: ORGANIZATION_PROFILE_PATH,
    component: OrganizationProfileRoute,
  }),
  createRoute({
    getParentRoute,
    path: INVITE_MEMBER_PATH,
    component: InviteMemberPage,
  }),
  createRoute({
    getParentRoute,
    path: MEMBER_PATH,
    component: MemberRoute,
  }),
  createRoute({
    getParentRoute,
    path: INVITATION_PATH,
    component: InvitationRoute,
  }),
  createRoute({ getParentRoute, path: ORGANIZATION_EVENTS_PATH, component: OrganizationEventsPage }),
  createRoute({ getParentRoute, path: ORGANIZATION_SETTINGS_PATH, component: OrganizationSettingsPage }),
  createRoute({ getParentRoute, path: NEW_ORGANIZATION_PATH, component: NewOrganizationPage }),
  createRoute({
    getParentRoute,
    path: '/dev/components',
    // Throwing here ends the navigation before anything is rendered, so the route needs no
    // component: its address leads to the home page.
    beforeLoad: () => {
      throw redirect({ to: '/' });
    },
  }),
]);

/**
 * The route stands in the hash of the address, so a change of page never requests another
 * document. With 'intent' a page is preloaded as soon as the user turns to a link to it, which
 * shortens the wait for the lazy ones. The selector 'main' is the element that PageArea renders:
 * the page scrolls in there, so resetting the window alone wouldn't bring it to its top. An
 * address that fits no route ends at NotFound.
 */
export function buildRouter(context: RouterContext) {
  return createRouter({
    routeTree,
    history: createHashHistory(),
    defaultPreload: 'intent',
    defaultNotFoundComponent: NotFound,
    // Each page opens at its top, and where it was on the way back.
    scrollRestoration: true,
    scrollToTopSelectors: ['main'],
    context,
  });
}

declare module '@tanstack/react-router' {
  // Registers the type of this router for the whole app. Through it `useParams({ from:
  // '/profiles/$profileId/edit' })` knows that there is a profileId, and a path without a route is
  // a type error. The type is taken from the function's result, as there is no router constant
  // here.
  interface Register {
    router: ReturnType<typeof buildRouter>;
  }
}
