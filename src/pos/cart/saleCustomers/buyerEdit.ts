import { getCloudTime } from "../../../core/backend/cloudTime";
import { type Fields, isValidDocumentId } from "../../../core/rules/cloudValues";
import type { StoreRow } from "../../../core/rules/storeRow";
import { firstText, toText } from "../../../core/rules/text";
import { cleanCustomerForm } from "../../../customers/customerEdit/customerForm";
import { buildFormCustomerEditPatch } from "../../../customers/formCustomerEdit";
import { isPublicFormRecord } from "../../../sales/inbox/catalogInbox";
import { keepQuoteInCity } from "../../../shipping/quotes/quotedDestination";
import { findLoadedCatalogOrder } from "../../commit/loadedCatalogOrder";
import { listFormIdCandidates } from "../../inbox/buyers/publicForms";
import type { PosSaleState, PosStores, QuickCustomer } from "../../sale/posSaleState";
import type { PosShell } from "../../sale/posShell";
import { changeDeviceSavedCarts } from "../../savedCarts/knownSavedCarts";
import type { SavedCart } from "../../savedCarts/savedCart";
import { removeStoredCartQuote } from "../../shipping/storedCartQuote";
import {
  type CatalogCustomerEdit,
  getCatalogOrderSourceKey,
  loadCatalogCustomerEdits,
  saveCatalogCustomerEdits,
} from "../../storage/catalogCustomerEdits";
import { loadDeletedCatalogOrders, saveDeletedCatalogOrders } from "../../storage/deletedCatalogOrders";

/** The order in the cart, or the answers to the store's form, while its buyer is no customer of the store yet. */
export function findLoadedBuyer(sale: PosSaleState, shell: PosShell): StoreRow | undefined {
  const isDraft = sale.selectedCustomer?.isCatalogOrderCustomerDraft || sale.selectedCustomer?.isPublicFormDraft;
  // An order that was deleted from the inbox is no longer linked to the cart, which still has its buyer.
  return isDraft ? (sale.loadedCatalogOrder ?? findLoadedCatalogOrder({ sale, shell })) : undefined;
}

/**
 * Corrects the buyer of the order in the cart, on this device alone: no customer of the store is made or changed. False when
 * there is no such order, or no room on the device.
 */
export function applyLocalOrderCustomerEdit(stores: PosStores, typed: QuickCustomer): boolean {
  const { sale, shell } = stores;
  const before = sale.getState();
  const { data, settings, actions } = shell.getState();
  const order = findLoadedBuyer(before, shell.getState());
  if (!order) return false;

  const isForm = isPublicFormRecord(order);
  const customer = cleanCustomerForm(typed);
  const updatedAt = getCloudTime();
  const { customerSnapshot, orderPatch } = buildFormCustomerEditPatch({
    // Whose form is gone got an id when the order came into the cart. Without one, nothing could be sent to them.
    order: { ...order, customerId: firstText(order.customerId, before.selectedCustomer?.id) },
    customer,
    formId: isForm ? (listFormIdCandidates(order)[0] ?? readFormId(before.selectedCustomer)) : "",
    updatedAt,
    profile: settings.selectedProfile,
  });
  const patch = { ...orderPatch, localCustomerEditedAt: updatedAt, localCustomerEditOnly: true };
  const related = [order, ...listRelatedOrders(order, data.catalogOrders)];
  const edits = related.map((each) => ({
    orderId: each.id,
    sourceKey: getCatalogOrderSourceKey(each),
    publicFormId: firstText(listFormIdCandidates(each)[0], customerSnapshot.publicFormId),
    customerSnapshot,
    orderPatch,
    updatedAt,
  }));
  if (!keepEdits(settings.activeStoreId, edits)) {
    actions.showNotification("No se pudieron actualizar los datos locales del pedido", "error");
    return false;
  }
  patchDeletedOrders(settings.activeStoreId, related, patch);
  for (const { id } of related) actions.onCatalogOrderUpdated({ ...patch, id });

  const selectedCustomer = { ...customerSnapshot, isCatalogOrderCustomerDraft: true, isPublicFormDraft: isForm };
  const loadedCatalogOrder = { ...order, ...patch };
  const quote = before.shippingQuoteSnapshot;
  const isKept = !quote || !isOtherDestination(before.selectedCustomer, customer);
  const shippingQuoteSnapshot = isKept ? quote : keepQuoteInCity(quote, customerSnapshot);
  const losesQuote = quote !== null && !shippingQuoteSnapshot;
  sale.setState({
    selectedCustomer,
    customerSearch: customer.name,
    loadedCatalogOrder,
    shippingQuoteSnapshot,
    // The buyer still wants it sent: the sale asks for the new price.
    ...(losesQuote && { shippingAmount: "" }),
  });
  changeLoadedSavedCart(stores, {
    customerId: customerSnapshot.id,
    customerName: customer.name,
    customerSearch: customer.name,
    customerSnapshot,
    sourceCatalogOrderSnapshot: loadedCatalogOrder,
    updatedAt,
    sourceCatalogOrderKey: getCatalogOrderSourceKey(loadedCatalogOrder),
  });
  if (losesQuote) {
    removeStoredCartQuote(settings.activeStoreId);
    const message = "Datos locales actualizados. La cotización de envío se limpió porque cambió el destino.";
    actions.showNotification(message, "warning");
  } else {
    actions.showNotification(`Datos del ${isForm ? "formulario" : "pedido"} actualizados en este dispositivo`);
  }
  return true;
}

function readFormId(customer: Fields | null): string {
  const id = toText(customer?.publicFormId).trim();
  return isValidDocumentId(id) ? id : "";
}

/** Other arrivals of the same order, and what the same form came with. */
function listRelatedOrders(order: StoreRow, catalogOrders: readonly StoreRow[]): StoreRow[] {
  const sourceKey = getCatalogOrderSourceKey(order);
  const formIds = listFormIdCandidates(order);
  return catalogOrders.filter(
    (other) =>
      other.id !== order.id &&
      (getCatalogOrderSourceKey(other) === sourceKey || listFormIdCandidates(other).some((id) => formIds.includes(id))),
  );
}

/** Stores corrections, which replace earlier ones of the same orders. */
function keepEdits(storeId: string, edits: CatalogCustomerEdit[]): boolean {
  const isReplaced = (earlier: CatalogCustomerEdit) =>
    edits.some(
      ({ orderId, sourceKey, publicFormId }) =>
        earlier.orderId === orderId ||
        earlier.sourceKey === sourceKey ||
        (publicFormId !== "" && earlier.publicFormId === publicFormId),
    );
  const others = loadCatalogCustomerEdits(storeId).filter((earlier) => !isReplaced(earlier));
  return saveCatalogCustomerEdits(storeId, [...edits, ...others]);
}

/** Applies the correction to deleted orders too, since somebody may restore them. */
function patchDeletedOrders(storeId: string, related: readonly StoreRow[], patch: Fields): void {
  const ids = new Set(related.map(({ id }) => id));
  const deleted = loadDeletedCatalogOrders(storeId);
  if (!deleted.some(({ id }) => ids.has(id))) return;
  saveDeletedCatalogOrders(
    storeId,
    deleted.map((order) => (ids.has(order.id) ? { ...order, ...patch } : order)),
  );
}

function isOtherDestination(before: Fields | null, { address, city, department }: QuickCustomer): boolean {
  return Object.entries({ address, city, department }).some(([field, value]) => toText(before?.[field]) !== value);
}

/** The cart may have come from those that were put aside: it names the buyer too. */
function changeLoadedSavedCart(stores: PosStores, change: Partial<SavedCart>): void {
  const { loadedSavedCartId } = stores.sale.getState();
  if (!loadedSavedCartId) return;
  const changeCart = (carts: SavedCart[]) =>
    carts.map((cart) => (cart.id === loadedSavedCartId ? { ...cart, ...change } : cart));
  changeDeviceSavedCarts(stores, changeCart);
  stores.sale.setState(({ cloudSavedCarts }) => ({ cloudSavedCarts: changeCart(cloudSavedCarts) }));
}
