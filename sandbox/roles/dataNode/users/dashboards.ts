/*
 * Keeps the items of dashboards and guards them by group. Dashboards themselves live in
 * `organizations`, shared through the context; items and alert subscribers lie in maps here, and
 * files in a store of their own. A handler first settles the caller's right, then finds the
 * dashboard or item, and then puts a changed copy into the map under the same id. The trash bin of
 * a group has no record: it is an id made of a prefix and the group's id, and items lie in it by
 * carrying that id as their `dashboardId`.
 */
import { randomUUID } from 'node:crypto';
import { createItemFiles, largestFileBytes } from '../../../dashboards/createItemFiles';
import { createSampleItems } from '../../../dashboards/createSampleItems';
import { trashPrefix, type Item } from '../../../dashboards/Item';
import type { Dashboard } from '../../../users/organizations';
import {
  RequestError,
  takeUpTo,
  type Answer,
  type Role,
  type Route,
  type SandboxRequest,
} from '../../../server/routes';
import { findAlertTimes } from '../../../stations/findAlertTimes';

const path = '/dashboards/api/v1/dashboards';
/**
 * Fields that a client can't set. Without this list a PATCH could carry an item into another
 * group's dashboard by sending a `dashboardId`.
 */
const itemFieldsOfService = [
  'id',
  'dashboardId',
  'formerDashboardId',
  'order',
  'createdByUserId',
  'createdAt',
  'updatedAt',
  'dashboardAlertSubscribed',
  'fileId',
  'content',
  'contentUrl',
  'thumbnailUrl',
  'lastFetchedAt',
];

/** Dashboards of organisations and what they hold: for members of the owning group; public ones can be read by all. */
export const dashboards: Role = (context) => {
  const { now, accounts, organizations } = context;
  const items = new Map(createSampleItems(now()).map((item) => [item.id, item]));
  const files = createItemFiles(context);
  // Kept apart from the items, as the answer differs from user to user.
  const alertSubscribers = new Map<string, Set<number>>();
  const getTime = () => new Date(now()).toISOString();

  // Yields the account's id, so that callers who must note the user needn't look it up again.
  function requireGroup(request: SandboxRequest, groupId: string): number {
    const account = accounts.requireAccount(request);
    if (!organizations.isMember(account, groupId)) throw new RequestError(403, 'You are not in this group');
    return account.id;
  }

  function findDashboard(id: string): Dashboard {
    const dashboard = organizations.dashboards.get(id);
    if (!dashboard) throw new RequestError(404, 'There is no such dashboard');
    return dashboard;
  }

  /** Whoever may change what lies there; yields the user's id. */
  function requireWriter(request: SandboxRequest): number {
    const id = request.params.id!;
    // A bin can't be looked up as a dashboard, so its group is cut out of the id: prefix plus "g1"
    // gives "g1". Another id needs a dashboard, or the request ends with 404.
    const isTrash = id.startsWith(trashPrefix);
    return requireGroup(request, isTrash ? id.slice(trashPrefix.length) : findDashboard(id).groupId);
  }

  function requireReader(request: SandboxRequest) {
    const dashboard = organizations.dashboards.get(request.params.id!);
    // A public dashboard is readable without an account. A bin is not among the dashboards, so it
    // falls through to the stricter check, as does an unknown id, which ends there with 404.
    if (!dashboard?.isPublic) requireWriter(request);
  }

  function requireItem(
    request: SandboxRequest,
    requireRight: (request: SandboxRequest) => unknown = requireWriter,
  ): Item {
    // The right comes before the lookup, so a caller without it can't find out which items exist.
    requireRight(request);
    const item = items.get(request.params.item!);
    // The right was checked for the dashboard in the path, so the item must lie in that one.
    // Otherwise access to one dashboard would open the items of others.
    if (!item || item.dashboardId !== request.params.id) throw new RequestError(404, 'There is no such item');
    return item;
  }

  function describe(item: Item, request: SandboxRequest) {
    // The account is optional here, since readers of a public dashboard may have none; they count
    // as not subscribed.
    const userId = accounts.findByToken(request)?.account.id;
    return {
      ...files.describe(item, request),
      ...(item.type === 'alert' && {
        dashboardAlertSubscribed: Boolean(userId && alertSubscribers.get(item.id)?.has(userId)),
      }),
    };
  }

  // An item leaves traces in three places, and all are cleared here.
  function forget(item: Item) {
    items.delete(item.id);
    alertSubscribers.delete(item.id);
    files.remove(item);
  }

  const listItems = (dashboardId: string) =>
    [...items.values()]
      .filter((item) => item.dashboardId === dashboardId)
      .sort((first, second) => first.order - second.order);

  /** The fields that a client may set. */
  function readFields(request: SandboxRequest): Record<string, unknown> {
    const fields = request.json<Record<string, unknown>>();
    return Object.fromEntries(Object.entries(fields).filter(([name]) => !itemFieldsOfService.includes(name)));
  }

  function readDashboard(request: SandboxRequest) {
    const { title, isPublic, groupId } = request.json<Record<string, unknown>>();
    if (typeof title !== 'string' || !title.trim()) throw new RequestError(400, 'Expected a "title"');
    return { title, isPublic: Boolean(isPublic), groupId: String(groupId) };
  }

  const subscribe =
    (isWanted: boolean): Route =>
    (request) => {
      const item = requireItem(request);
      const userId = accounts.requireAccount(request).id;
      const subscribers = alertSubscribers.get(item.id) ?? new Set();
      // The first subscriber of an item gets a new set, which must be put into the map or it would
      // be lost.
      alertSubscribers.set(item.id, subscribers);
      if (isWanted) subscribers.add(userId);
      else subscribers.delete(userId);
      return { body: { dashboardAlertSubscribed: isWanted } };
    };

  return {
    [`GET ${path}`]: (request): Answer => {
      const groupId = request.query.get('groupId') ?? '';
      requireGroup(request, groupId);
      return { body: [...organizations.dashboards.values()].filter((each) => each.groupId === groupId) };
    },
    [`POST ${path}`]: (request) => {
      const wish = readDashboard(request);
      const userId = requireGroup(request, wish.groupId);
      return { status: 201, body: organizations.addDashboard(wish, userId) };
    },
    [`GET ${path}/trash-bin`]: (request) => {
      const groupId = request.query.get('groupId') ?? '';
      requireGroup(request, groupId);
      // Nothing is created: the id alone is enough to list what lies in the bin.
      return { body: { id: trashPrefix + groupId } };
    },
    [`GET ${path}/:id`]: (request) => {
      const dashboard = findDashboard(request.params.id!);
      requireReader(request);
      return { body: dashboard };
    },
    [`PATCH ${path}/:id`]: (request) => {
      requireWriter(request);
      // `groupId` is not taken over, so a dashboard stays in its group whatever the request says.
      const { title, isPublic } = readDashboard(request);
      const dashboard = { ...findDashboard(request.params.id!), title, isPublic, updatedAt: getTime() };
      organizations.dashboards.set(dashboard.id, dashboard);
      return { body: dashboard };
    },
    [`DELETE ${path}/:id`]: (request) => {
      requireWriter(request);
      // The id of a bin passes the check above but finds no dashboard here, so a bin can't be
      // deleted.
      const { id } = findDashboard(request.params.id!);
      organizations.dashboards.delete(id);
      // Items moved to the bin earlier carry the bin's id and are not in this list. They stay, but
      // can't be restored any more.
      listItems(id).forEach(forget);
      return {};
    },

    [`GET ${path}/:id/items`]: (request) => {
      requireReader(request);
      return { body: listItems(request.params.id!).map((item) => describe(item, request)) };
    },
    [`POST ${path}/:id/items`]: takeUpTo(2 * largestFileBytes, async (request) => {
      const createdByUserId = requireWriter(request);
      // Looked up though the right is settled, because a bin would pass that check and new items
      // must not start there.
      const { id: dashboardId } = findDashboard(request.params.id!);
      const time = getTime();
      // The client's fields come first, so that those set by the service win. The new item goes
      // last: after orders 1, 2 and 5 it gets 6, and in an empty dashboard 1.
      const item: Item = {
        ...(readFields(request) as { type: string }),
        id: randomUUID(),
        dashboardId,
        order: (listItems(dashboardId).at(-1)?.order ?? 0) + 1,
        createdByUserId,
        createdAt: time,
        updatedAt: time,
      };
      // Stored before the item enters the map, so a failure here leaves no item behind.
      await files.store(item, request);
      items.set(item.id, item);
      return { status: 201, body: describe(item, request) };
    }),
    [`PUT ${path}/:id/items/order`]: (request) => {
      requireWriter(request);
      const { itemIds } = request.json<{ itemIds: unknown }>();
      if (!Array.isArray(itemIds)) throw new RequestError(400, 'Expected "itemIds" as a list');
      for (const item of listItems(request.params.id!)) {
        const place = itemIds.indexOf(item.id);
        // Listed items are numbered from 1; the rest follow in their former order. With a, b and c
        // at 1, 2 and 3, the list [c, a] gives c 1, a 2, and b 2 + 2 = 4.
        items.set(item.id, { ...item, order: place < 0 ? itemIds.length + item.order : place + 1 });
      }
      const dashboardId = request.params.id!;
      // The items are listed afresh, as the loop has replaced them in the map.
      return { body: { dashboardId, items: listItems(dashboardId).map((item) => describe(item, request)) } };
    },
    [`PATCH ${path}/:id/items/:item`]: (request) => {
      const item = requireItem(request);
      const changed = { ...item, ...readFields(request), updatedAt: getTime() };
      items.set(item.id, changed);
      return { body: describe(changed, request) };
    },
    /** The first time an item goes to the trash bin of its group, from there for good. */
    [`DELETE ${path}/:id/items/:item`]: (request) => {
      const item = requireItem(request);
      const dashboard = organizations.dashboards.get(item.dashboardId);
      // An item in the bin has the bin's id as its `dashboardId`, which finds no dashboard, so the
      // second deletion lands in `forget`. The first one keeps files and subscribers for a
      // possible return.
      if (dashboard) {
        items.set(item.id, {
          ...item,
          dashboardId: trashPrefix + dashboard.groupId,
          formerDashboardId: dashboard.id,
          updatedAt: getTime(),
        });
      } else forget(item);
      return {};
    },
    [`POST ${path}/:id/items/:item/restore`]: (request) => {
      const item = requireItem(request);
      // The former id is split off, so that a restored item no longer looks like one from the bin.
      // It keeps its `order` and returns to about its old place.
      const { formerDashboardId, ...rest } = item;
      const target = organizations.dashboards.get(formerDashboardId ?? '');
      // Reached also by an item that was never in the bin, as it has no former dashboard.
      if (!target) throw new RequestError(409, 'The dashboard of this item is gone');
      const restored = { ...rest, dashboardId: target.id, updatedAt: getTime() } as Item;
      items.set(item.id, restored);
      return { body: describe(restored, request) };
    },
    [`POST ${path}/:id/items/:item/dynamic-upload/refresh`]: async (request) => {
      // Reading rights are enough here and for the alert check below, so viewers of a public
      // dashboard can use both.
      await files.refresh(requireItem(request, requireReader), request);
      return {};
    },
    [`POST ${path}/:id/items/:item/alert/check`]: (request) => {
      const item = requireItem(request, requireReader);
      // Times are worked out anew at each call from the item's conditions and the clock; nothing
      // is noted on the item.
      return { body: { timestamps: findAlertTimes(item as { conditions?: unknown }, now()) } };
    },
    [`POST ${path}/:id/items/:item/alert/subscriber`]: subscribe(true),
    [`DELETE ${path}/:id/items/:item/alert/subscriber`]: subscribe(false),
  };
};
