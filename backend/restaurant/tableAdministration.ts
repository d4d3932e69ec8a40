import { buildPublicCatalogId } from "../../src/core/rules/codes";
import { hasSameContent } from "../../src/core/rules/fingerprint";
import { sanitizePlainText, toText } from "../../src/core/rules/text";
import { normalizeTableLayout } from "../../src/restaurant/tables/tableLayout";
import { type AdministeredTable, readTableRecord, type TableRecord } from "../../src/restaurant/tables/tableRecord";
import { refuse, ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall } from "../functionCall";
import { readNumber, readText } from "../plainData";
import { PlainDocuments } from "../plainDocuments";
import { findTakenTables, isTaken } from "./guests/seating";
import { dismissGuests } from "./guestVisits";
import type { Restaurant } from "./openRestaurant";
import { tellOfOrders } from "./restaurantOrders";
import { findTable, getAccessEnd, listTables, renewAccess, TABLE_COLLECTION } from "./tables";

const MOST_TABLES = 200;

/** Lists the tables for whoever prints their codes, which therefore are valid again. */
export function listAdministeredTables(restaurant: Restaurant, call: FunctionCall): AdministeredTable[] {
  const isTakenNow = findTakenTables(restaurant);
  return listTables(restaurant.draft, restaurant.place).map((table) => {
    // Some tables were created before there were codes.
    const access = table.accessKey ? renewAccess(restaurant.draft, table) : grantAccess(restaurant, call, table);
    return { ...describe(restaurant, { ...table, ...access }), hasOpenSession: isTakenNow(table) };
  });
}

/**
 * Saves a table, which is identified by its code, whatever the store is called by now. A request for a new table says
 * so. It is refused if another table has the code, since that one isn't meant to be changed.
 */
export function saveTable(restaurant: Restaurant, call: FunctionCall, request: PlainRecord): AdministeredTable {
  const { draft, place } = restaurant;
  const tables = listTables(draft, place);
  // The code is cleaned as in the guests' menu, which reads it from the printed address.
  const typedCode = sanitizePlainText(request.tableCode, 40).trim();
  if (!typedCode) throw refuse("Escribe el número o código de la mesa.");
  const known = tables.find((table) => table.tableCode.toLowerCase() === typedCode.toLowerCase());
  if (known && request.isNew === true) throw refuse(`Ya existe una mesa con el código ${known.tableCode}.`);
  if (!known && tables.length >= MOST_TABLES) throw refuse(`Puedes tener hasta ${MOST_TABLES} mesas.`);

  const tableId = known?.id ?? draft.newId();
  // Fields that the request leaves out stay as another device left them.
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
 * Saves where a table stands. If somebody else has moved it in the meantime, the request is refused, so that nobody
 * undoes a move that they haven't seen. The kitchen isn't told.
 */
export function saveTableLayout({ draft, place }: Restaurant, request: PlainRecord): PlainRecord {
  const table = findTable(draft, place, readText(request, "tableId"));
  if (!table) throw new ServiceError("NOT_FOUND", "Esta mesa ya no existe.");
  const layout = normalizeTableLayout(request.layout);
  if (readNumber(request, "expectedRevision") !== table.layoutRevision) {
    // The table stands there already: the answer to an earlier request was lost.
    if (hasSameContent(table.layout, layout)) return { layout: { ...layout }, layoutRevision: table.layoutRevision };
    throw refuse(`Alguien más movió ${table.label}. Mira dónde quedó antes de moverla.`);
  }
  const layoutRevision = table.layoutRevision + 1;
  new PlainDocuments(draft, "").merge(TABLE_COLLECTION, table.id, { layout: { ...layout }, layoutRevision });
  return { layout: { ...layout }, layoutRevision };
}

/**
 * Gives a table a new printed code. The old one stops working at once, and so does everything that was opened with it.
 */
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
    accessExpiresAt: getAccessEnd(draft),
  };
  new PlainDocuments(draft, "").merge(TABLE_COLLECTION, id, access);
  return access;
}

/** Adds the address of the table's menu. It contains the store's name, as the catalog's address does. */
function describe({ place, store }: Restaurant, table: TableRecord): TableRecord {
  const catalogId = buildPublicCatalogId(place.ownerUid, place.storeId, store.name);
  const query = new URLSearchParams({ servicio: "mesa", mesa: table.tableCode, acceso: table.accessKey });
  return { ...table, menuPath: `/catalogo/${encodeURIComponent(catalogId)}?${query}` };
}
