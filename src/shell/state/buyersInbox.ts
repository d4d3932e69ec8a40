import { create } from "zustand";
import { isOpenBuyerOrder } from "../../core/rules/orderState";
import { getArrivalTime } from "../../pos/storage/catalogCustomerEdits";
import { type CatalogInboxEntry, dedupeCatalogInboxOrders } from "../../sales/inbox/catalogInbox";

/** Whose inbox it is: in the cloud, what buyers send lies together for all accounts. */
export interface InboxPlace {
  ownerUid: string;
  storeId: string;
}

type Rows = readonly CatalogInboxEntry[];

/** What buyers have sent, as far as this device knows. Some entries are already closed. */
interface InboxRows {
  /** Orders from the catalog, and the answers to the customers' form that wait beside them. */
  orders: Rows;
  /** Answers to the customers' form, as they came. */
  forms: Rows;
  /** When what this device has closed was sent, by id: the cloud may go on listing it. A form can come again. */
  closedOrders: Readonly<Record<string, string>>;
}

export type InboxList = "orders" | "forms";

export const emptyInbox: InboxRows = { orders: [], forms: [], closedOrders: {} };

export const useBuyersRecords = create<InboxRows>(() => emptyInbox);

export const isOf =
  ({ ownerUid, storeId }: InboxPlace) =>
  (row: CatalogInboxEntry): boolean =>
    row.ownerUid === ownerUid && row.storeId === storeId;

/** The entries that the store still has to take care of. A form that was sent twice appears twice. */
export function listOpenOrders({ orders, closedOrders }: InboxRows, place: InboxPlace): CatalogInboxEntry[] {
  const isClosedHere = (order: CatalogInboxEntry) => closedOrders[order.id] === getArrivalTime(order);
  return orders.filter((order) => isOf(place)(order) && isOpenBuyerOrder(order) && !isClosedHere(order));
}

export const countOpenOrders = (inbox: InboxRows, place: InboxPlace): number =>
  dedupeCatalogInboxOrders(listOpenOrders(inbox, place)).length;

/** Removes an order from the list at once. The cloud follows. */
export function closeInboxOrder(orderId: string): void {
  useBuyersRecords.setState(({ orders, closedOrders }) => {
    const order = orders.find(({ id }) => id === orderId);
    return order ? { closedOrders: { ...closedOrders, [orderId]: getArrivalTime(order) } } : {};
  });
}

export function patchInboxOrder(patch: CatalogInboxEntry): void {
  useBuyersRecords.setState(({ orders }) => ({
    orders: orders.map((order) => (order.id === patch.id ? { ...order, ...patch } : order)),
  }));
}

export const forgetInboxRows = (list: InboxList): void => useBuyersRecords.setState({ [list]: emptyInbox[list] });

/** Takes over entries that somebody has just sent, changed or deleted. */
export function takeLiveRows(
  list: InboxList,
  { changed, goneIds }: { changed: Rows; goneIds: readonly string[] },
): void {
  const told = new Set([...goneIds, ...changed.map(({ id }) => id)]);
  useBuyersRecords.setState((inbox) => ({ [list]: [...inbox[list].filter(({ id }) => !told.has(id)), ...changed] }));
}

interface Reading {
  /** The entries that the device had when it asked. */
  asked: Rows;
  read: Rows;
  /** Whether the cloud was asked for rows like this one: those that it didn't name are gone. */
  covers: (row: CatalogInboxEntry) => boolean;
}

export const takeReadRows = (list: InboxList, reading: Reading): void =>
  useBuyersRecords.setState((inbox) => ({ [list]: joinReading(inbox[list], reading) }));

/** An answer that took its time. What the device has heard since it asked is newer, and stays. */
export function joinReading(held: Rows, { asked, read, covers }: Reading): CatalogInboxEntry[] {
  const [askedRows, heldIds] = [new Set(asked), new Set(held.map(({ id }) => id))];
  const goneIds = new Set(asked.map(({ id }) => id).filter((id) => !heldIds.has(id)));
  const rows = [
    ...held.filter((row) => askedRows.has(row) && !covers(row)),
    ...read.filter(({ id }) => !goneIds.has(id)),
    ...held.filter((row) => !askedRows.has(row)),
  ];
  return [...new Map(rows.map((row) => [row.id, row])).values()];
}
