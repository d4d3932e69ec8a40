import { publicCatalogOrderDoc } from "../../core/backend/accountPaths";
import { transactNow } from "../../core/backend/writeNow";
import { isRecord, isValidDocumentId, toFields } from "../../core/rules/cloudValues";
import { CASH_ON_DELIVERY_METHOD } from "../../core/rules/methodNames";
import { isOpenBuyerOrder } from "../../core/rules/orderState";
import { roundAmount } from "../../core/rules/recordAmounts";
import type { StoreRow } from "../../core/rules/storeRow";
import { asArray, firstText } from "../../core/rules/text";
import {
  buildCatalogOrderCustomerSnapshot,
  getCatalogOrderBuyer,
  getCatalogOrderBuyerName,
} from "../../customers/buyer";
import type { CustomerRecord } from "../../customers/customerRecord";
import { isPublicFormRecord } from "../../sales/inbox/catalogInbox";
import type { CartLine } from "../../sales/records/cartLine";
import { normalizeSaleItems } from "../../sales/records/saleItems";
import { getDestination } from "../../shipping/quotes/quotedDestination";
import { getMergeKey } from "../cart/cartLines";
import { sortManualCartItemsLast } from "../cart/manual/manualCartItems";
import { LONGEST_ORDER_NOTE } from "../cart/notes/orderNote";
import { relinkLinesToInventory } from "../cart/relinkedLines";
import { mayReplaceCart, replaceCart } from "../cart/replaceCart";
import { findLoadedCatalogOrder, type LoadedSale } from "../commit/loadedCatalogOrder";
import { leaveToOperation } from "../commit/restaurantBills";
import { getSellableInventory } from "../sale/editedTransaction";
import { type CartFields, clearedCart, type PosSaleState, type PosStores } from "../sale/posSaleState";
import type { PosShell } from "../sale/posShell";
import type { LoadOptions } from "./catalogOrderQuestion";
import { buildFormCartLines } from "./formCartLines";
import { linkOrder } from "./loadedOrderLink";
import { readOrderShipping } from "./orderShipping";

const RESTAURANT_ORDER = "Este pedido ya pertenece a la operación del restaurante. Ábrelo desde Operación.";

/**
 * Brings what a buyer has sent into the cart, where it is sold, or put aside. False when it was refused, or when somebody is
 * asked something first: the answer loads it again.
 */
export function loadCatalogOrderIntoCart(stores: PosStores, order: StoreRow, options: LoadOptions = {}): boolean {
  if (leaveToOperation(stores, order, RESTAURANT_ORDER) || !mayReplaceCart(stores)) return false;
  const { sale, shell } = stores;
  const before = sale.getState();
  const { showNotification } = shell.getState().actions;
  const { fromDeletedHistory, editMode, combineWithCurrentCart, publicFormCampaignDecisions } = options;
  const isForm = isPublicFormRecord(order);
  const { cartCampaignDecision = before.cartCampaignDecision } = options;
  const counter = { ...shell.getState(), cartCampaignDecision };
  const form = isForm ? buildFormCartLines(order, counter, publicFormCampaignDecisions) : undefined;
  if (form?.choices.length && !publicFormCampaignDecisions) {
    sale.setState({ catalogOrderQuestion: { kind: "campaign-prices", order, options, choices: form.choices } });
    return false;
  }
  const lines = form?.lines ?? readOrderLines(order, shell.getState());
  // Nobody expects an order without products to take away those that are there.
  const leavesCart = lines.length === 0 && before.cart.length > 0 && before.editingLayaway === null;
  if (leavesCart && !combineWithCurrentCart) {
    sale.setState({ catalogOrderQuestion: { kind: "combine", order, options } });
    return false;
  }

  const terms: Partial<PosSaleState> = {
    // What the buyer was promised stays: nobody is asked about campaigns again.
    cartCampaignDecision: isForm ? cartCampaignDecision : "skip",
    ...readBuyer(order, isForm, shell.getState()),
    ...readTerms(order),
    ...linkOrder(order, fromDeletedHistory),
    isProductSearchOpen: false,
  };
  const load = (loaded: Partial<PosSaleState>) => {
    sale.setState({ ...clearedCart, ...terms, ...loaded });
    if (fromDeletedHistory) return;
    void markLoaded(order, shell.getState());
    if (!editMode && form?.leftOut.length) showNotification(describeLeftOut(form.leftOut), "warning");
  };
  if (!combineWithCurrentCart) return replaceCart(stores, () => load({ cart: lines }));
  load({ ...keepSources({ sale: before, shell: counter }), cart: sortManualCartItemsLast([...before.cart, ...lines]) });
  return true;
}

/** The lines that stay are sold with this sale, and not from their list again. */
function keepSources(before: LoadedSale): Partial<PosSaleState> {
  const { loadedSavedCartId, loadedCatalogOrderId, loadedCatalogOrder } = before.sale;
  // Its goods are in the cart: only their own order gives back what it held of them, and its buyer follows it to this sale.
  const order = findLoadedCatalogOrder(before);
  const keepsOrder = order !== undefined && !isPublicFormRecord(order);
  return { loadedSavedCartId, ...(keepsOrder && { loadedCatalogOrderId, loadedCatalogOrder }) };
}

/** At the prices that the buyer was given, with what the products offer now. */
function readOrderLines(order: StoreRow, { data }: PosShell): CartLine[] {
  const items = asArray(order.items)
    .filter(isRecord)
    .map((item) => ({
      ...item,
      id: firstText(item.productId, item.inventoryId, item.id),
      price: item.price ?? item.unitPrice,
    }));
  // What the catalog holds back for this buyer is theirs to buy.
  const sale = { editingLayaway: null, loadedCatalogOrder: order, loadedCatalogOrderId: order.id };
  const keys = new Set<string>();
  return relinkLinesToInventory(normalizeSaleItems(items), getSellableInventory(sale, data)).map((line, index) => {
    const ownKey = getMergeKey(line);
    const cartKey = keys.has(ownKey) ? `${ownKey}::${index}` : ownKey;
    keys.add(cartKey);
    return { ...line, cartKey };
  });
}

/** No customer of the store yet: that is for the sale to make. */
function readBuyer(order: StoreRow, isForm: boolean, { settings }: PosShell): Partial<CartFields> {
  const snapshot = buildCatalogOrderCustomerSnapshot(null, order, settings.activeStoreId);
  if (!snapshot) return {};
  const { id, publicFormId } = getCatalogOrderBuyer(order);
  const selectedCustomer: CustomerRecord = {
    ...snapshot,
    id: (isForm ? firstText(publicFormId, id) : id) || snapshot.id,
    ...(isForm && { isPublicFormDraft: true }),
    isCatalogOrderCustomerDraft: true,
  };
  return { selectedCustomer, customerSearch: getCatalogOrderBuyerName(order) };
}

const PAYMENT_METHODS = new Map<unknown, string>([
  ["catalog_payment_transfer", "Transferencia"],
  ["catalog_payment_cash_on_delivery", CASH_ON_DELIVERY_METHOD],
]);

/** How the buyer wants to pay. */
export const readOrderedMethod = ({ source }: StoreRow): string => PAYMENT_METHODS.get(source) ?? "Efectivo";

/** How it is paid and sent, as the buyer chose. */
function readTerms(order: StoreRow): Partial<CartFields> {
  const { amount, quote } = readOrderShipping(order);
  const buyer = getCatalogOrderBuyer(order);
  return {
    extraProfitAmount: roundAmount(order.extraProfitAmount),
    paymentMethod: readOrderedMethod(order),
    // A restaurant brings large orders for nothing.
    hasShipping: amount > 0 || quote !== null || toFields(order.shipping).enabled === true,
    shippingAmount: amount > 0 ? String(amount) : "",
    // For somebody else in the sale, or another address, the carriers are asked again.
    shippingQuoteSnapshot: quote && { ...quote, quotedDestination: getDestination(buyer) },
    orderNote: firstText(order.orderNote, order.note).slice(0, LONGEST_ORDER_NOTE),
  };
}

/** Others see that somebody is at it. The cart has the order, whether or not the cloud hears of that. */
async function markLoaded({ id }: StoreRow, { settings }: PosShell): Promise<void> {
  if (!isValidDocumentId(id)) return;
  const loadedBy = settings.selectedProfile?.name ?? "";
  const change = { status: "loaded", loadedAt: new Date().toISOString(), loadedBy };
  const entry = publicCatalogOrderDoc(id);
  await transactNow(entry, async (transaction) => {
    const stored = (await transaction.get(entry)).data();
    // Another device may have sold it or turned it down: it must not be open again.
    if (stored && isOpenBuyerOrder(stored)) transaction.update(entry, change);
  }).catch(() => {});
}

function describeLeftOut(names: readonly string[]): string {
  const more = names.length > 2 ? "…" : "";
  return `No se agregaron por falta de stock: ${names.slice(0, 2).join(", ")}${more}.`;
}
