import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { notificationDispatchClient } from "../../core/backend/notificationDispatch";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { toText } from "../../core/rules/text";
import type { AuthorizationDecision, AuthorizationEvent } from "../../customers/authorizations/authorizationLog";
import { type Listeners, listApprovers, listEventTargets, type OrderNotice } from "../../notifications/eventTargets";
import type { ForegroundPushNotice } from "../../notifications/push/foregroundNotices";
import { findStockAlerts, readStockAlertThreshold, type StockAlert } from "../../notifications/stockThresholds";
import type { TeamNotices } from "../../sales/records/recordServices";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { getActiveStore, getEffectiveProfile } from "../state/storeViews";

/**
 * Tells others in the store what has just happened on this device, each of whom it concerns, on whatever device they work.
 * What happened stands, whether or not they hear of it: nothing here fails, and nobody waits for it.
 */
interface TeamNotice {
  eventType: string;
  targetProfileIds: readonly string[];
  threadId?: string;
  authorizationId?: string;
  dedupeKey: string;
}

const MODULES = {
  dispatchInventory: { route: "/?open=inventory", sourceModule: "inventory" },
  dispatchOrders: { route: "/?open=orders", sourceModule: "orders" },
  dispatchCustomOrders: { route: "/?open=custom-orders", sourceModule: "custom_orders" },
  dispatchShipping: { route: "/?open=orders", sourceModule: "shipping_99envios" },
  dispatchAuthorization: { route: "/?open=admin", sourceModule: "authorizations" },
} as const;

type Module = keyof typeof MODULES;

/**
 * Tells other people of the team. A request from a locked till counts as the asking person's, since no profile is open
 * there.
 */
function tellTeam(module: Module, { targetProfileIds, ...notice }: TeamNotice, askingProfileId = ""): void {
  const session = useSession.getState();
  const ownerUid = getAccountDataOwner();
  const { store, profile } = readOpenStore();
  const actorProfileId = profile?.id ?? askingProfileId;
  if (!store || !actorProfileId || !ownerUid || !session.authUser || !session.isOnline) return;
  // Older requests don't say who asked.
  const ids = targetProfileIds.map((id) => toText(id).trim());
  const others = new Set(ids.filter((id) => id && id !== actorProfileId));
  // Somebody from another store doesn't know who works here. The cloud does.
  const isGuest = Boolean(profile?.homeStoreId) && profile?.homeStoreId !== store.id;
  if (others.size === 0 && !isGuest) return;
  void notificationDispatchClient[module]({
    ...MODULES[module],
    storeId: store.id,
    ownerUid,
    actorUserId: session.authUser.uid,
    actorProfileId,
    targetUserIds: [ownerUid],
    targetProfileIds: [...others],
    ...notice,
  });
}

function readOpenStore() {
  const [session, collections] = [useSession.getState(), useCollections.getState()];
  return { store: getActiveStore(session, collections), profile: getEffectiveProfile(session, collections) };
}

function listTeamTargets(store: StoreRecord, listeners: Listeners): string[] {
  return listEventTargets(listTeam(store), listeners);
}

const listTeam = (store: StoreRecord) =>
  useCollections.getState().profiles.filter(({ storeId }) => storeId === store.id);

/** Tells the people who look after the stock what runs out after a sale. */
export const notifyStockThresholds: TeamNotices["onInventoryThresholdNotification"] = (changes, source = "pos") => {
  const { store } = readOpenStore();
  if (!store) return;
  const threshold = readStockAlertThreshold(store);
  for (const alert of findStockAlerts(changes, { storeId: store.id, threshold, source })) notifyInventoryEvent(alert);
};

function notifyInventoryEvent({ productId, ...notice }: StockAlert): void {
  const { store } = readOpenStore();
  if (!store || (store.notificationInventoryEnabled ?? store.notificationStockEnabled) === false) return;
  const targetProfileIds = listTeamTargets(store, "inventory");
  tellTeam("dispatchInventory", { ...notice, threadId: productId, targetProfileIds });
}

export const notifyOrderEvent = createOrderNotifier("dispatchOrders", "notificationOrdersEnabled", "orders");
export const notifyCustomOrderEvent = createOrderNotifier(
  "dispatchCustomOrders",
  "notificationCustomOrdersEnabled",
  "orders",
);
export const notifyShippingEvent = createOrderNotifier("dispatchShipping", "notificationShippingEnabled", "shipping");

function createOrderNotifier(module: Module, setting: string, listeners: Listeners) {
  return ({ eventType, orderId, status = "", dedupeKey }: OrderNotice): void => {
    const { store } = readOpenStore();
    if (!store || store[setting] === false) return;
    tellTeam(module, {
      eventType,
      threadId: orderId,
      dedupeKey: dedupeKey || [eventType, store.id, orderId, status].join(":"),
      targetProfileIds: listTeamTargets(store, listeners),
    });
  };
}

/** Tells the people who can answer a request, or the person who asked, of its answer. */
export function notifyAuthorizationEvent(notice: AuthorizationEvent | AuthorizationDecision): void {
  const { store } = readOpenStore();
  if (!store) return;
  const { eventType, authorizationId } = notice;
  if (store.notificationAuthorizationsEnabled === false) return;
  if (isDecision(notice)) {
    const dedupeKey = [eventType, store.id, authorizationId].join(":");
    const targetProfileIds = [notice.requesterProfileId];
    tellTeam("dispatchAuthorization", { eventType, authorizationId, dedupeKey, targetProfileIds });
    return;
  }
  const { requesterProfileId, ...request } = notice;
  askedIds.add(authorizationId);
  const targetProfileIds = listApprovers(listTeam(store), eventType);
  tellTeam("dispatchAuthorization", { ...request, targetProfileIds }, requesterProfileId);
}

const askedIds = new Set<string>();

/** Whether a push tells of a request that somebody has just made on this device. Its answer has the same id. */
export const wasAskedHere = ({ type, data }: Pick<ForegroundPushNotice, "type" | "data">): boolean =>
  isRequest(toText(type)) && askedIds.has(toText(data.authorizationId));

const isRequest = (eventType: string) => eventType.endsWith("_authorization_requested");

const isDecision = (notice: AuthorizationEvent | AuthorizationDecision): notice is AuthorizationDecision =>
  notice.eventType === "authorization_approved" || notice.eventType === "authorization_rejected";
