import { create } from "zustand";
import type { StoreRecord, UserRecord } from "../../core/rules/accountRecords";
import type { TeamProfile } from "../../core/rules/profiles";
import type { StoreCollection } from "../../core/rules/storeCollections";
import type { CustomerRecord } from "../../customers/customerRecord";
import type { InventoryProduct } from "../../inventory/model/productRecord";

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

export const useCollections = create<Collections>(() => emptyCollections);

/** Adds what is new and changes what is known, field by field; nothing goes. */
export function mergeRowsIntoState<Name extends StoreCollection>(
  name: Name,
  rows: readonly Partial<RecordOf<Name>>[],
): void {
  const fresh = new Map(rows.flatMap((row) => (row.id ? [[row.id, row] as const] : [])));
  if (!fresh.size) return;
  useCollections.setState((collections) => {
    const held = collections[name] as RecordOf<Name>[];
    const merged = held.map((row) => {
      const change = fresh.get(row.id);
      fresh.delete(row.id);
      return change ? { ...row, ...change } : row;
    });
    return { [name]: [...merged, ...fresh.values()] } as Partial<Collections>;
  });
}
