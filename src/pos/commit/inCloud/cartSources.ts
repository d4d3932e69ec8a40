import { getDocFromServer } from "firebase/firestore";
import { ownerDoc } from "../../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../../core/backend/awaitedWrites";
import { transactNow } from "../../../core/backend/writeNow";
import { listDocumentIds } from "../../../core/rules/cloudValues";
import { fingerprintPayload } from "../../../core/rules/fingerprint";
import type { StoreRow } from "../../../core/rules/storeRow";
import { firstText } from "../../../core/rules/text";
import { withTimeout } from "../../../core/runtime/timeLimits";
import { buildOutboxIdempotencyKey, createClientMutationId, enqueueOutboxOperation } from "../../../local-first/outbox";
import { isPublicFormRecord } from "../../../sales/inbox/catalogInbox";
import { holdsReservedStock } from "../../cart/staleReservations";
import { findPublicCustomerFormId, listRelatedInboxOrderIds } from "../../inbox/buyers/publicForms";
import type { PosStores } from "../../sale/posSaleState";
import type { PosShell } from "../../sale/posShell";
import type { SaleInCommit } from "../../sale/saleInCommit";
import { isSavedCartGone } from "../../savedCarts/cartArrival";
import type { SavedCart } from "../../savedCarts/savedCart";
import { getCatalogOrderFormId } from "../../storage/catalogCustomerEdits";
import { findLoadedCatalogOrder, type LoadedSale } from "../loadedCatalogOrder";
import { isSavedCartInCloud } from "../soldSavedCart";
import type { UnstoredPayload } from "../transactionRecords";
import { listSoldSources } from "./soldSources";

const INBOX_PROVIDER = "public-catalog-inbox-consume";
const FORM_SEARCH_LIMIT_MS = 8_000;

/**
 * Whether the saved cart or approved request behind this cart is gone, because another device has charged it since, or
 * somebody has deleted it.
 */
export async function isCartSourceGone(loaded: LoadedSale): Promise<boolean> {
  const { loadedSavedCartId, loadedDiscountRequestId } = loaded.sale;
  const getPlace = (collection: string, id: string) => ownerDoc(loaded.shell.settings.shippingOwnerUid, collection, id);
  const sources = [
    ...(isSavedCartInCloud(loaded) ? [getPlace("saved_carts", loadedSavedCartId)] : []),
    ...(loadedDiscountRequestId ? [getPlace("discount_requests", loadedDiscountRequestId)] : []),
  ];
  const stored = await Promise.all(sources.map((source) => getDocFromServer(source)));
  return stored.some((source) => !source.exists()) || isUnconfirmedCartGone(loaded);
}

/**
 * Whether a cart is gone that this device has saved. It may have been in the cloud although the device never heard that
 * it had arrived.
 */
async function isUnconfirmedCartGone(loaded: LoadedSale): Promise<boolean> {
  const { sale, shell } = loaded;
  const { loadedSavedCartId: id } = sale;
  if (!id || isSavedCartInCloud(loaded)) return false;
  const place = ownerDoc(shell.settings.shippingOwnerUid, "saved_carts", id);
  return transactNow(place, (transaction) => isSavedCartGone(transaction, shell.settings, id));
}

/**
 * Removes from this device what the cloud has deleted with the sale: the saved cart or the request that it was made
 * from. What a buyer sent leaves the inbox. Never fails: the sale stands.
 */
export async function consumeLoadedSaleSources(commit: SaleInCommit, payload: UnstoredPayload): Promise<void> {
  const { actions } = commit.shell;
  for (const { collection, id } of listSoldSources(payload.cleanup)) actions.onCloudRecordDeleted(collection, id);
  const { sale, order, layaway } = payload;
  const { orderNumber = "", customerId = "" } = sale ?? order ?? layaway ?? {};
  await closeLoadedCatalogOrder(commit, {
    orderNumber,
    linkedCustomerId: customerId,
    quorviOrderId: order?.id ?? "",
    quorviSaleId: sale?.id ?? "",
  });
}

/** A buyer's order that is put aside leaves the inbox: two people could sell it otherwise. */
export function releaseLoadedCatalogOrder(loaded: LoadedSale, savedCart: SavedCart): Promise<void> {
  const orderNumber = firstText(savedCart.name, savedCart.id);
  const linkedCustomerId = firstText(savedCart.customerSnapshot?.id, loaded.sale.selectedCustomer?.id);
  return closeLoadedCatalogOrder(loaded, { orderNumber, linkedCustomerId }, savedCart);
}

/**
 * Returns the goods that the catalog holds for the buyer to the shelf. Do it before the cart is put aside: if it failed
 * afterwards, the cart would be put aside twice.
 */
export async function releaseOrderReservation({ sale, shell }: PosStores): Promise<void> {
  const { shippingOwnerUid: ownerUid, activeStoreId: storeId } = shell.getState().settings;
  const order = findLoadedCatalogOrder({ sale: sale.getState(), shell: shell.getState() });
  if (!order || isPublicFormRecord(order) || !holdsReservedStock(order)) return;
  const { catalogClient } = await import("../../../core/backend/backendClients");
  const reservation = { ownerUid, storeId, orderId: order.id, action: "release" } as const;
  await awaitCloudWrite(() => catalogClient.resolveOrderReservation(reservation));
  // The cart takes its own stock if it is charged from here after all.
  sale.setState({ loadedCatalogOrder: { ...order, inventoryReservationState: "released" } });
}

interface Processing {
  orderNumber: string;
  linkedCustomerId: string;
  quorviOrderId?: string;
  quorviSaleId?: string;
}

async function closeLoadedCatalogOrder(
  loaded: LoadedSale,
  processing: Processing,
  savedCart?: SavedCart,
): Promise<void> {
  const order = findLoadedCatalogOrder(loaded);
  if (!order) return;
  await closeInboxEntry(loaded.shell, order, processing, savedCart);
  const form = findCombinedForm(loaded, order);
  if (form) await closeInboxEntry(loaded.shell, form, processing, savedCart);
}

/**
 * The form whose answers were added to an order's goods. The order holds the goods, so the cart still names the order.
 */
function findCombinedForm({ sale, shell }: LoadedSale, order: StoreRow): StoreRow | undefined {
  const { selectedCustomer } = sale;
  if (!selectedCustomer?.isPublicFormDraft || isPublicFormRecord(order)) return undefined;
  return shell.data.catalogOrders.find(
    (row) => isPublicFormRecord(row) && getCatalogOrderFormId(row) === selectedCustomer.id,
  );
}

/** Takes an entry out of the inbox, by the device's list of changes, which tries until the cloud has taken it. */
async function closeInboxEntry(
  shell: PosShell,
  order: StoreRow,
  processing: Processing,
  savedCart?: SavedCart,
): Promise<void> {
  const { activeStoreId: storeId, shippingOwnerUid: ownerUid, selectedProfile } = shell.settings;
  const isForm = isPublicFormRecord(order);
  const orderIds = isForm ? listRelatedInboxOrderIds(order, shell.data.catalogOrders, savedCart) : [order.id];
  for (const id of orderIds) shell.actions.onCatalogOrderDeleted(id);
  // The search has a limit, since somebody who sells or saves the cart waits for it.
  const findForm = () => withTimeout(findPublicCustomerFormId(order, storeId, savedCart), FORM_SEARCH_LIMIT_MS);
  const publicFormIds = isForm ? [await findForm().catch(() => ""), getCatalogOrderFormId(order)] : [];
  const payload = {
    kind: INBOX_PROVIDER,
    orderIds,
    publicFormIds: listDocumentIds(publicFormIds),
    deleteOrderIds: isForm ? orderIds : [],
    ...(!isForm && savedCart && describePutAside(order, savedCart)),
    reservedOrderIds: !isForm && holdsReservedStock(order) ? [order.id] : [],
    ownerUid,
    processedAt: new Date().toISOString(),
    processedBy: selectedProfile?.name ?? "",
    ...processing,
  };
  const content = {
    kind: payload.kind,
    orderIds: orderIds.toSorted(),
    orderNumber: processing.orderNumber,
    // From now on another cart has this order, under the same id.
    ...(!isForm && savedCart && { savedCartId: savedCart.id }),
  };
  const entityId = fingerprintPayload(content, INBOX_PROVIDER);
  const change = { storeId, entityType: "order", operationType: "delete", entityId } as const;
  await enqueueOutboxOperation({
    ...change,
    entityId: order.id,
    clientMutationId: createClientMutationId("catalog-inbox-consume"),
    idempotencyKey: buildOutboxIdempotencyKey({ ...change, provider: INBOX_PROVIDER }),
    profileId: selectedProfile?.id,
    userId: ownerUid,
    payload,
  }).catch((error) => {
    const what = isForm ? "formulario" : "pedido";
    console.warn(`No se pudo guardar el reintento local del consumo del ${what}:`, error);
  });
}

/** The order goes on in that cart, also where this device had sold it, and voided the sale. */
const describePutAside = ({ id, localRestoredOnly }: StoreRow, savedCart: SavedCart) => ({
  savedCartId: savedCart.id,
  voidedOrderIds: localRestoredOnly === true ? [id] : [],
});
