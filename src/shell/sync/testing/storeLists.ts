import { type CachedRecordStamps, isLocallyDirtyRecord } from "../../../local-first/recordStamps";

export const LISTS = [
  ...(["inventory", "sales", "layaways", "orders"] as const),
  ...(["shifts", "authorization_logs", "finances"] as const),
  ...(["suppliers", "supplier_purchases", "supplier_payables", "supplier_payments"] as const),
] as const;
type ListName = (typeof LISTS)[number];

/** A store's records as one place holds them, by their ids. */
export type StoreLists = Record<ListName, Record<string, StoreRow>>;

interface StoreRow {
  id: string;
  [field: string]: unknown;
}

export function describeLists(listRows: (name: ListName) => readonly object[]): StoreLists {
  const lists = LISTS.map((name) => [name, Object.fromEntries(listRows(name).map(describeRow))]);
  return Object.fromEntries(lists);
}

type DeviceRow = StoreRow & CachedRecordStamps & { localFirst?: object; offlineReversalPending?: boolean };

/** For comparison: without what each device notes of its own copy, except whether it holds a change back. */
function describeRow(row: object): [string, StoreRow] {
  const { cachedAtLocal, updatedAtLocal, localForceStale, localFirst, offlineReversalPending, ...record } =
    row as DeviceRow;
  return [record.id, { ...record, isUnsent: isLocallyDirtyRecord(row) }];
}
