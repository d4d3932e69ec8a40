import { type CheckoutSession, readSession, SESSION_COLLECTION } from "./catalogCheckout/checkoutSessions";
import type { Draft, RowChange } from "./draft";
import { tableCollection } from "./firestore/documents";
import { followOrders, listBuyersOrderIds, openOrders } from "./orderTracking/orderChanges";
import { findPaidOrder } from "./orderTracking/trackedOrders";
import { PlainDocuments } from "./plainDocuments";
import { sendPush } from "./pushes";
import { readRowField } from "./rowFields";

/** The devices that want to hear how an order goes on, for buyers without an account. Kept until the order is over. */
interface FollowedOrder {
  /** The catalog whose page shows the buyer the details. */
  catalogId: string;
  /** Tokens of the push service, by device id. */
  devices: Record<string, string>;
  /** The order's status that the devices were last told. */
  toldStatus: string;
}

export const FOLLOWED_TABLE = "followed-orders";
/** Enough for a buyer, who has a phone and a computer. */
const MOST_DEVICES = 5;

export function followOrder(
  draft: Draft,
  session: CheckoutSession,
  { catalogId, deviceId, token }: { catalogId: string; deviceId: string; token: string },
): void {
  const known = draft.get<FollowedOrder>(FOLLOWED_TABLE, session.id);
  const devices = { ...known?.devices, [deviceId]: token };
  const toldStatus = findOrder(draft, session)?.statusId ?? "";
  const newest = Object.fromEntries(Object.entries(devices).slice(-MOST_DEVICES));
  draft.set(FOLLOWED_TABLE, session.id, { catalogId, devices: newest, toldStatus } satisfies FollowedOrder);
}

export const leaveOrder = (draft: Draft, session: CheckoutSession, deviceId: string): void =>
  keepDevices(draft, session.id, ([id]) => id !== deviceId);

/** Removes a device whose token the push service no longer knows. */
export const leaveOrderByToken = (draft: Draft, sessionId: string, token: string): void =>
  keepDevices(draft, sessionId, ([, known]) => known !== token);

function keepDevices(draft: Draft, sessionId: string, stays: (device: [id: string, token: string]) => boolean): void {
  const followed = draft.get<FollowedOrder>(FOLLOWED_TABLE, sessionId);
  if (!followed) return;
  const devices = Object.fromEntries(Object.entries(followed.devices).filter(stays));
  draft.set(FOLLOWED_TABLE, sessionId, { ...followed, devices });
}

export const orderFollowers = followOrders("A buyer wasn't told of their order", (draft, change) => {
  for (const sessionId of listSessionIds(draft, change)) {
    // Its guest has had the dishes for hours.
    if (wasForgotten(change)) draft.delete(FOLLOWED_TABLE, sessionId);
    else tellFollowers(draft, sessionId);
  }
});

/** Returns true for a restaurant's order that nobody has marked, and that closed by itself: only those have no time. */
function wasForgotten({ table, after }: RowChange): boolean {
  if (!after || readRowField(table, after, "restaurantStatus") !== "closed") return false;
  return !readRowField(table, after, "closedAt");
}

function listSessionIds(draft: Draft, change: RowChange): string[] {
  if (tableCollection(change.table) === SESSION_COLLECTION) return [change.key];
  const root = new PlainDocuments(draft, "");
  const sessions = listBuyersOrderIds(draft, change).flatMap((orderId) => root.find(SESSION_COLLECTION, { orderId }));
  return sessions.map(([id]) => id);
}

function tellFollowers(draft: Draft, sessionId: string): void {
  const followed = draft.get<FollowedOrder>(FOLLOWED_TABLE, sessionId);
  if (!followed) return;
  const session = readSession(new PlainDocuments(draft, ""), sessionId);
  const order = session && findOrder(draft, session);
  if (!order) draft.delete(FOLLOWED_TABLE, sessionId);
  if (!order || order.statusId === followed.toldStatus) return;
  const url = `/catalogo/${encodeURIComponent(followed.catalogId)}?consultar_pedido=1`;
  // Anybody who sees the phone may read the notice, so it mentions neither the buyer's name nor what they ordered.
  const notification = { title: `Pedido ${order.orderNumber}`, body: order.statusLabel };
  const devices = Object.values(followed.devices).map((token) => ({ token, table: FOLLOWED_TABLE, key: sessionId }));
  sendPush(draft, devices, { notification, data: { url, tag: `order-${sessionId}` } });
  if (order.terminal) draft.delete(FOLLOWED_TABLE, sessionId);
  else draft.set(FOLLOWED_TABLE, sessionId, { ...followed, toldStatus: order.statusId });
}

const findOrder = (draft: Draft, session: CheckoutSession) => findPaidOrder(openOrders(draft), session);
