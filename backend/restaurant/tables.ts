import { compareTables, readTableRecord, type TableRecord } from "../../src/restaurant/tables/tableRecord";
import { addTime } from "../chance";
import type { Draft } from "../draft";
import { PlainDocuments } from "../plainDocuments";
import type { StorePlace } from "../storePlace";

/** A collection beside the accounts, where no device can read it, since whoever has a table's key may order there. */
export const TABLE_COLLECTION = "restaurant_tables";

/** How long a printed code is valid after somebody has used it or looked at it. */
const ACCESS_MS = 365 * 24 * 60 * 60_000;

export const getAccessEnd = ({ now }: Draft): string => addTime(now, ACCESS_MS);

/**
 * Gives a table's code its year anew once half of it is over. Otherwise all codes of a restaurant would end on the same
 * evening.
 */
export function renewAccess(draft: Draft, table: TableRecord): TableRecord {
  if (!table.accessExpiresAt || table.accessExpiresAt > addTime(draft.now, ACCESS_MS / 2)) return table;
  const accessExpiresAt = getAccessEnd(draft);
  new PlainDocuments(draft, "").merge(TABLE_COLLECTION, table.id, { accessExpiresAt });
  return { ...table, accessExpiresAt };
}

/** Lists all tables, of which a restaurant has some dozens, or those that share an account. */
export function listTables(
  draft: Draft,
  { ownerUid, storeId }: StorePlace,
  wanted: { joinedAccountId?: string } = {},
): TableRecord[] {
  return new PlainDocuments(draft, "")
    .find(TABLE_COLLECTION, { ownerUid, storeId, ...wanted })
    .map(([id, table]) => readTableRecord({ ...table, id }))
    .sort(compareTables);
}

/** Returns the fields that say to which table an order goes. */
export const describePlace = ({ id, tableCode, label }: TableRecord) => ({
  tableId: id,
  tableNumber: tableCode,
  tableLabel: label,
});

/** Returns undefined if the restaurant has no such table. */
export function findTable(draft: Draft, place: StorePlace, tableId: string): TableRecord | undefined {
  const table = tableId ? new PlainDocuments(draft, "").get(TABLE_COLLECTION, tableId) : undefined;
  const isOfStore = table?.ownerUid === place.ownerUid && table.storeId === place.storeId;
  return isOfStore ? readTableRecord({ ...table, id: tableId }) : undefined;
}

/** Finds a table by the code in its menu's address. */
export function findTableByCode(draft: Draft, place: StorePlace, tableCode: string): TableRecord | undefined {
  const [found] = new PlainDocuments(draft, "").find(TABLE_COLLECTION, { ...place, tableCode });
  return found && readTableRecord({ ...found[1], id: found[0] });
}
