import { buildPublicCatalogId } from "../../src/core/rules/codes";
import { hasSameContent } from "../../src/core/rules/fingerprint";
import { sanitizePlainText, toText } from "../../src/core/rules/text";
import { normalizeTableLayout } from "../../src/restaurant/tables/tableLayout";
import { type AdministeredTable, readTableRecord, type TableRecord } from "../../src/restaurant/tables/tableRecord";
import { addTime } from "../chance";
import { refuse, ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall } from "../functionCall";
import { readNumber, readText } from "../plainData";
import { PlainDocuments } from "../plainDocuments";
import { findTakenTables, isTaken } from "./guests/seating";
import { dismissGuests } from "./guestVisits";
import type { Restaurant } from "./openRestaurant";
import { tellOfOrders } from "./restaurantOrders";
import { findTable, listTables, TABLE_COLLECTION } from "./tables";

const MOST_TABLES = 200;
/** A code that hangs on a wall: it is printed once a year at most. */
const ACCESS_MS = 365 * 24 * 60 * 60_000;

export function listAdministeredTables(restaurant: Restaurant, call: FunctionCall): AdministeredTable[] {
  const isTakenNow = findTakenTables(restaurant);
  return listTables(restaurant.draft, restaurant.place).map((table) => {
    // Some tables are older than their codes.
    const access = table.accessKey ? table : grantAccess(restaurant, call, table);
    return { ...describe(restaurant, { ...table, ...access }), hasOpenSession: isTakenNow(table) };
  });
}

/**
 * A table is known by its code, whatever the store is called by now. Who makes a new one says so: another table with that code is
 * then no table to be changed.
 */
export function saveTable(restaurant: Restaurant, call: FunctionCall, request: PlainRecord): AdministeredTable {
  const { draft, place } = restaurant;
  const tables = listTables(draft, place);
  // As the guests' menu reads it from the printed address.
  const typedCode = sanitizePlainText(request.tableCode, 40).trim();
  if (!typedCode) throw refuse("Escribe el número o código de la mesa.");
  const known = tables.find((table) => table.tableCode.toLowerCase() === typedCode.toLowerCase());
  if (known && request.isNew === true) throw refuse(`Ya existe una mesa con el código ${known.tableCode}.`);
  if (!known && tables.length >= MOST_TABLES) throw refuse(`Puedes tener hasta ${MOST_TABLES} mesas.`);

  const tableId = known?.id ?? draft.newId();
  // What nobody has changed stays as another device left it.
  const { tableCode, label, diningRoomId, capacity, active } = readTableRecord({
    ...known,
    ...request,
    tableCode: known?.tableCode ?? typedCode,
    label: toText(request.label ?? known?.label).trim(),
  });
  const fields = { ...place, tableCode, label, diningRoomId, capacity, active };
  new PlainDocuments(draft, "").merge(TABLE_COLLECTION, tableId, { ...fields, updatedAt: draft.now });
  const access = known?.accessKey ? {} : grantAccess(restaurant, call, { id: tableId, revision: 0 });
  tellOfOrders(restaurant, "table");
  const table = readTableRecord({ ...known, ...fields, ...access, id: tableId });
  return {
    ...describe(restaurant, table),
    hasOpenSession: isTaken(restaurant, table),
  };
}

/**
 * Where a table stands now. Whoever moved it while another one did sees that one's place first: neither undoes what they didn't see.
 * The kitchen isn't told.
 */
export function saveTableLayout({ draft, place }: Restaurant, request: PlainRecord): PlainRecord {
  const table = findTable(draft, place, readText(request, "tableId"));
  if (!table) throw new ServiceError("NOT_FOUND", "Esta mesa ya no existe.");
  const layout = normalizeTableLayout(request.layout);
  if (readNumber(request, "expectedRevision") !== table.layoutRevision) {
    // It is there already: the answer to an earlier try was lost.
    if (hasSameContent(table.layout, layout)) return { layout: { ...layout }, layoutRevision: table.layoutRevision };
    throw refuse(`Alguien más movió ${table.label}. Mira dónde quedó antes de moverla.`);
  }
  const layoutRevision = table.layoutRevision + 1;
  new PlainDocuments(draft, "").merge(TABLE_COLLECTION, table.id, { layout: { ...layout }, layoutRevision });
  return { layout: { ...layout }, layoutRevision };
}

/** The printed code stops working at once, and so does what it has opened. */
export function replaceTableAccess(restaurant: Restaurant, call: FunctionCall, tableId: string): PlainRecord {
  const table = findTable(restaurant.draft, restaurant.place, tableId);
  if (!table) throw new ServiceError("NOT_FOUND", "Esta mesa ya no existe.");
  const access = grantAccess(restaurant, call, table);
  dismissGuests(restaurant, table.tableCode);
  return { ...access, menuPath: describe(restaurant, { ...table, ...access }).menuPath };
}

type TableAccess = Pick<TableRecord, "revision" | "accessKey" | "accessExpiresAt">;

function grantAccess(
  { draft }: Restaurant,
  call: FunctionCall,
  { id, revision }: Pick<TableRecord, "id" | "revision">,
): TableAccess {
  const access = {
    revision: revision + 1,
    accessKey: call.draw(24).toString("base64url"),
    accessExpiresAt: addTime(draft.now, ACCESS_MS),
  };
  new PlainDocuments(draft, "").merge(TABLE_COLLECTION, id, access);
  return access;
}

/** Its menu's address follows the store's name, as the catalog's does. */
function describe({ place, store }: Restaurant, table: TableRecord): TableRecord {
  const catalogId = buildPublicCatalogId(place.ownerUid, place.storeId, store.name);
  const query = new URLSearchParams({ servicio: "mesa", mesa: table.tableCode, acceso: table.accessKey });
  return { ...table, menuPath: `/catalogo/${encodeURIComponent(catalogId)}?${query}` };
}
