import { compareTables, readTableRecord, type TableRecord } from "../../src/restaurant/tables/tableRecord";
import type { StorePlace } from "../accessRules";
import type { Draft } from "../draft";
import { PlainDocuments } from "../plainDocuments";

/** Beside the accounts, where no device reads them: whoever has a table's key may order at it. */
export const TABLE_COLLECTION = "restaurant_tables";

/** A restaurant has some dozens of them. */
export function listTables(draft: Draft, { ownerUid, storeId }: StorePlace): TableRecord[] {
  return new PlainDocuments(draft, "")
    .find(TABLE_COLLECTION, { ownerUid, storeId })
    .map(([id, table]) => readTableRecord({ ...table, id }))
    .sort(compareTables);
}

/** The fields by which an order says where it goes. */
export const describePlace = ({ id, tableCode, label }: TableRecord) => ({
  tableId: id,
  tableNumber: tableCode,
  tableLabel: label,
});

/** Undefined where the restaurant has no such table. */
export function findTable(draft: Draft, place: StorePlace, tableId: string): TableRecord | undefined {
  const table = tableId ? new PlainDocuments(draft, "").get(TABLE_COLLECTION, tableId) : undefined;
  const isOfStore = table?.ownerUid === place.ownerUid && table.storeId === place.storeId;
  return isOfStore ? readTableRecord({ ...table, id: tableId }) : undefined;
}

/** By the code in its menu's address. */
export function findTableByCode(draft: Draft, place: StorePlace, tableCode: string): TableRecord | undefined {
  const [found] = new PlainDocuments(draft, "").find(TABLE_COLLECTION, { ...place, tableCode });
  return found && readTableRecord({ ...found[1], id: found[0] });
}
