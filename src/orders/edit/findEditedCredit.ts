import { getDocFromServer, getDocsFromServer, limit, query, where } from "firebase/firestore";
import { accountCollection, accountDoc } from "../../core/backend/accountPaths";
import { isInClosedBooks } from "../../core/rules/closedBooks";
import { isVoid } from "../../core/rules/orderState";
import type { StoreRow } from "../../core/rules/storeRow";
import { toText } from "../../core/rules/text";
import { runWithBusyIndicator } from "../../core/runtime/busyIndicator";
import { withTimeout } from "../../core/runtime/timeLimits";
import { isLayawayPaid } from "../../customers/credit/creditStatus";
import { findLayawayForSale, findOrderForLayaway } from "../../customers/credit/layawayLinks";
import { getLayawayEditBlockReason } from "../../customers/credit/layawayTotalEdit";
import { dropPendingMarks } from "../../local-first/recordStamps";

/** Why something can't be changed. People read it as it stands. */
export class EditRefused extends Error {}

/** The rules ask how far it is. */
type JudgedRecord = StoreRow & { status?: unknown };

/** What is known of store credit that somebody wants to change. */
export interface LayawayReference {
  order: StoreRow;
  layaway: StoreRow | null;
  /** Empty while the credit is only known by its order. */
  layawayId: string;
}

interface EditedStore {
  storeId: string;
  orders: readonly StoreRow[];
  /** When the store's books were last closed. */
  financesClosedAt?: unknown;
}

/** The credit and the order that shows it. The cloud is asked for what this device doesn't have. */
export async function findEditedCredit(
  reference: LayawayReference,
  { storeId, orders, financesClosedAt }: EditedStore,
): Promise<{ layaway: StoreRow; order: StoreRow }> {
  const layaway: JudgedRecord | null = reference.layaway ?? (await search(() => searchLayaway(reference, storeId)));
  if (layaway?.storeId !== storeId) {
    throw new EditRefused(
      "No se encontró el fiado vinculado en la tienda activa. Actualiza los datos e intenta nuevamente.",
    );
  }
  const reason = getLayawayEditBlockReason(layaway);
  if (reason) throw new EditRefused(reason);

  const order: JudgedRecord | null =
    findOrderForLayaway(layaway, orders, storeId) ??
    (await search(() => searchOrder(layaway, reference.order, storeId)));
  if (order?.storeId !== storeId) {
    throw new EditRefused(
      "No se encontró el pedido original vinculado al fiado. Actualiza los datos e intenta nuevamente.",
    );
  }
  if (isVoid(order)) throw new EditRefused("El pedido vinculado está anulado y no se puede editar.");
  // With a new debt, what was paid by then would count once more in the new year.
  if (isLayawayPaid(layaway) && isInClosedBooks(order, financesClosedAt)) {
    throw new EditRefused("Este fiado se pagó en un año que ya está cerrado. Vende aparte lo que se agregue.");
  }
  return { layaway, order };
}

const search = <Found>(task: () => Promise<Found>) => runWithBusyIndicator("Buscando fiado...", task);

async function searchLayaway({ order, layawayId }: LayawayReference, storeId: string): Promise<StoreRow | null> {
  const searchBy = async (field: "orderId" | "orderNumber", value: unknown) =>
    findLayawayForSale(order, await readMatches("layaways", storeId, field, value), storeId);
  const isStoredOrder = !order.id.startsWith("layaway-");
  return (
    (await readRecord("layaways", layawayId)) ??
    (isStoredOrder ? await searchBy("orderId", order.id) : null) ??
    (await searchBy("orderNumber", order.orderNumber))
  );
}

async function searchOrder(layaway: StoreRow, given: StoreRow, storeId: string): Promise<StoreRow | null> {
  const orderId = toText(layaway.orderId).trim();
  if (orderId && given.id === orderId && given.storeId === storeId) return given;
  return (
    (await readRecord("orders", orderId)) ??
    findOrderForLayaway(layaway, await readMatches("orders", storeId, "orderNumber", layaway.orderNumber), storeId)
  );
}

const READ_LIMIT_MS = 12_000;
const MOST_MATCHES = 5;

async function readRecord(collection: string, id: string): Promise<StoreRow | null> {
  if (!id) return null;
  const document = await withTimeout(getDocFromServer(accountDoc(collection, id)), READ_LIMIT_MS);
  return document.exists() ? dropPendingMarks({ ...document.data(), id }) : null;
}

/** Within the store: a device that was let into one may not search in all. */
async function readMatches(collection: string, storeId: string, field: string, value: unknown): Promise<StoreRow[]> {
  const wanted = toText(value).trim();
  if (!wanted) return [];
  const matches = query(
    accountCollection(collection),
    where("storeId", "==", storeId),
    where(field, "==", wanted),
    limit(MOST_MATCHES),
  );
  const { docs } = await withTimeout(getDocsFromServer(matches), READ_LIMIT_MS);
  return docs.map((document) => dropPendingMarks({ ...document.data(), id: document.id }));
}
