/*
 * Keeps a count of new notifications on the signed-in account, and a table of phone locations
 * shared by all callers of this role instance. Location routes ask for no account: whoever gives
 * the id reads or changes the record. Records come into being through PATCH or PUT, while reading,
 * deleting and test sends first look the id up and answer 404 when it is unknown. Live alerts use
 * neither store; a worker computes them for a place and the current time.
 */
import { readPlace, RequestError, type Role } from '../../../server/routes';
import { runInWorker } from '../../../world/runInWorker';

const serviceKeys = ['storms', 'rain', 'tc', 'cap'];

interface LocationEntity {
  locationEntityId: string;
  services: Record<string, { enabled: boolean }>;
  [field: string]: unknown;
}

/** The notification centre, and the places of phones that get live alerts. */
export const notifications: Role = ({ accounts, now }) => {
  // Both writers put the path's id last into the record, so the key and `locationEntityId` agree.
  const locations = new Map<string, LocationEntity>();

  function findLocation(id: string): LocationEntity {
    const location = locations.get(id);
    if (!location) throw new RequestError(404, 'There is no such location');
    return location;
  }

  function sendTest({ params }: { params: Record<string, string> }) {
    findLocation(params.id!);
    return { body: { sent: true } };
  }

  return {
    'GET /notif/v1/notifications': (request) => ({
      body: { newCount: accounts.requireAccount(request).newNotifications },
    }),
    'DELETE /notif/v1/notifications': (request) => {
      accounts.requireAccount(request).newNotifications = 0;
      return { status: 204 };
    },
    'POST /notif/v1/notifications/send-test': (request) => {
      // The count is the only trace of a test send: the next GET reports one more, until DELETE
      // sets it to 0.
      accounts.requireAccount(request).newNotifications += 1;
      return { body: { sent: true } };
    },
    'POST /notif/v1/interactions/opened': () => ({ status: 204 }),
    'POST /notif/v1/interactions/received': () => ({ status: 204 }),

    'GET /notif/v1/locations/:id': ({ params }) => ({ body: findLocation(params.id!) }),
    'PATCH /notif/v1/locations/:id': (request) => {
      const id = request.params.id!;
      const wish = request.json<Partial<LocationEntity>>();
      // Merges by service: a wish for `rain` alone leaves the stored `storms` as it was. For an
      // unknown id there is nothing to spread, so PATCH creates the record.
      const services = { ...locations.get(id)?.services, ...wish.services };
      for (const key of serviceKeys) services[key] ??= { enabled: false };
      // `services` has to follow `wish`, or the wish's partial services would replace the merged
      // ones.
      const location = { ...locations.get(id), ...wish, locationEntityId: id, services };
      locations.set(id, location);
      return { body: location };
    },
    // The testers' panel has the same records under a path of its own.
    'GET /notif/v1/location/:id': ({ params }) => ({ body: findLocation(params.id!) }),
    'PUT /notif/v1/location/:id': ({ params, json }) => {
      // Unlike PATCH, this replaces the whole record: earlier fields are dropped and absent
      // service keys are not filled in.
      const location = { services: {}, ...json<Partial<LocationEntity>>(), locationEntityId: params.id! };
      locations.set(params.id!, location);
      return { body: location };
    },
    'DELETE /notif/v1/location/:id': ({ params }) => {
      locations.delete(findLocation(params.id!).locationEntityId);
      return { status: 204 };
    },
    'GET /notif/v1/location/:id/testNotification': sendTest,
    'GET /notif/v1/locations/:id/testNotification': sendTest,
    'GET /notif/v1/live-alerts/:lat/:lon': async (request) => {
      const { lat, lon } = readPlace(request);
      const unit = request.query.get('distance') ?? 'km';
      return { body: { alerts: await runInWorker('findLiveAlerts', 1, lat, lon, now(), unit) } };
    },
  };
};
