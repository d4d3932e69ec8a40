import { create } from "zustand";
import type { StoreRecord, UserRecord } from "../../core/rules/accountRecords";
import type { TeamProfile } from "../../core/rules/profiles";
import type { StoreCollection } from "../../core/rules/storeCollections";
import type { AuthorizationLog } from "../../customers/authorizations/authorizationLog";
import { readAuthorizationLog } from "../../customers/authorizations/readAuthorizationLog";
import { type CustomerRecord, readCustomer } from "../../customers/customerRecord";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { type CachedRecordStamps, isSameRecord } from "../../local-first/recordStamps";
import { type DiscountRequest, readDiscountRequest } from "../../pos/cart/discounts/discountRequest";
import type { SupplierPayableRecord, SupplierPaymentRecord } from "../../suppliers/payables";
import type { SupplierPurchaseRecord } from "../../suppliers/purchases";
import type { SupplierRecord } from "../../suppliers/supplierRecord";
import { forgetLeftOut, leaveOut } from "./oldOrders";
import { isDeletionPending } from "./pendingDeletions";

/** A record of which the shell knows no more than whose it is. */
export interface StoredRecord {
  id: string;
  storeId?: string;
  [field: string]: unknown;
}

interface KnownRecords {
  stores: StoreRecord;
  users: UserRecord;
  profiles: TeamProfile;
  customers: CustomerRecord;
  inventory: InventoryProduct;
  discount_requests: DiscountRequest;
  authorization_logs: AuthorizationLog;
  suppliers: SupplierRecord;
  supplier_purchases: SupplierPurchaseRecord;
  supplier_payables: SupplierPayableRecord;
  supplier_payments: SupplierPaymentRecord;
}

type RecordOf<Name extends StoreCollection> = Name extends keyof KnownRecords ? KnownRecords[Name] : StoredRecord;

/** What the device holds in memory, of all stores of the account. */
export type Collections = { [Name in StoreCollection]: RecordOf<Name>[] };

export const emptyCollections: Collections = {
  inventory: [],
  customers: [],
  sales: [],
  finances: [],
  discount_requests: [],
  stores: [],
  users: [],
  profiles: [],
  shifts: [],
  saved_carts: [],
  authorization_logs: [],
  layaways: [],
  orders: [],
  suppliers: [],
  supplier_purchases: [],
  supplier_payables: [],
  supplier_payments: [],
  support_chats: [],
  internal_chats: [],
};

/** How records are read that anybody writes and others work with. */
const readers: { [Name in StoreCollection]?: (record: RecordOf<Name>) => RecordOf<Name> } = {
  authorization_logs: readAuthorizationLog,
  discount_requests: readDiscountRequest,
  customers: readCustomer,
};

function readRows<Row>(name: StoreCollection, rows: readonly Row[]): readonly Row[] {
  const read = readers[name] as ((row: Row) => Row) | undefined;
  return read ? rows.map(read) : rows;
}

export const useCollections = create<Collections>(() => emptyCollections);

/** Adds what is new and changes what is known, field by field; nothing goes. */
export function mergeRowsIntoState<Name extends StoreCollection>(
  name: Name,
  rows: readonly Partial<RecordOf<Name>>[],
): void {
  putRows(name, rows, (held, row) => ({ ...held, ...row }));
}

/** Puts these in the place of all that one store has in a list, without what somebody is deleting. */
export function replaceStoreRows<Name extends StoreCollection>(
  name: Name,
  storeId: string,
  rows: readonly RecordOf<Name>[],
): void {
  const present = readRows(name, rows).filter(({ id }) => !isDeletionPending(name, id));
  useCollections.setState((collections) => {
    const others = (collections[name] as { storeId?: string }[]).filter((row) => row.storeId !== storeId);
    return { [name]: [...others, ...present] } as Partial<Collections>;
  });
}

/**
 * Takes over records as the device holds them now, whole. Of two copies the one that the device wrote later counts: a sale
 * can pass the answer that was on its way.
 */
export function showDeviceRows(name: StoreCollection, rows: readonly DeviceRow[]): void {
  const now = new Date().toISOString();
  putRows(name, rows, (held, row) => {
    const [shownAt, writtenAt] = [held.updatedAtLocal ?? "", row.updatedAtLocal ?? ""];
    // A copy from a time that hasn't come was written before somebody set the clock right.
    const isNewer = shownAt > writtenAt && shownAt <= now;
    return isNewer || (shownAt === writtenAt && isSameRecord(held, row)) ? held : row;
  });
}

/** Takes out what a store no longer has. */
export function dropRows(name: StoreCollection, storeId: string, ids: readonly string[]): void {
  if (!ids.length) return;
  if (name === "orders") forgetLeftOut(storeId, ids);
  const dropped = new Set(ids);
  useCollections.setState((collections) => {
    const rows = (collections[name] as StoredRecord[]).filter((row) => row.storeId !== storeId || !dropped.has(row.id));
    return { [name]: rows } as Partial<Collections>;
  });
}

type DeviceRow = { id?: string } & CachedRecordStamps;

/**
 * Puts rows into a list: each takes the place of the row with its id, or the end. One row among tens of thousands
 * doesn't cost a look at the others.
 */
function putRows(
  name: StoreCollection,
  rows: readonly DeviceRow[],
  combine: (held: DeviceRow, row: DeviceRow) => DeviceRow,
): void {
  const distinct = [...new Map(readRows(name, rows).map((row) => [row.id, row])).values()].filter(
    ({ id }) => id && !isDeletionPending(name, id),
  );
  if (!distinct.length) return;
  useCollections.setState((collections) => {
    const held: readonly DeviceRow[] = collections[name];
    const places = findPlaces(name, held);
    const added = distinct.filter((row) => !places.has(row.id) && !leaveOut(name, row));
    const changed = distinct.flatMap((row) => {
      const place = places.get(row.id) ?? -1;
      const known = held[place];
      const current = known && combine(known, row);
      return current && current !== known ? [{ place, current }] : [];
    });
    if (!added.length && !changed.length) return collections;
    const list = held.concat(added);
    for (const { place, current } of changed) list[place] = current;
    for (const [index, { id }] of added.entries()) places.set(id, held.length + index);
    keepPlaces(name, list, places);
    return { [name]: list } as Partial<Collections>;
  });
}

type Places = Map<string | undefined, number>;

/**
 * The place of each record in a list. The next list takes them over if all records kept their places, except for a few
 * at the end.
 */
const knownPlaces = new Map<StoreCollection, { list: WeakRef<readonly DeviceRow[]>; places: Places }>();

function findPlaces(name: StoreCollection, list: readonly DeviceRow[]): Places {
  const known = knownPlaces.get(name);
  const last = known?.list.deref();
  const isInPlace = (row: DeviceRow, place: number) => row === list[place] || row.id === list[place]?.id;
  if (known && last && (last === list || (last.length === list.length && last.every(isInPlace)))) return known.places;
  // Of two records with the same id, the first counts.
  const places = new Map(list.map(({ id }, place) => [id, place] as const).reverse());
  keepPlaces(name, list, places);
  return places;
}

function keepPlaces(name: StoreCollection, list: readonly DeviceRow[], places: Places): void {
  knownPlaces.set(name, { list: new WeakRef(list), places });
}
