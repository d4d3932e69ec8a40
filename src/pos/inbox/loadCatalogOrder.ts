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
import { describeGoods } from "../../shipping/quotes/quotedGoods";
import { getMergeKey } from "../cart/cartLines";
import { sortManualCartItemsLast } from "../cart/manual/manualCartItems";
import { LONGEST_ORDER_NOTE } from "../cart/notes/orderNote";
import { relinkLinesToInventory } from "../cart/relinkedLines";
import { mayReplaceCart, replaceCart } from "../cart/replaceCart";
import { leaveToOperation } from "../commit/corrections/restaurantBills";
import { findLoadedCatalogOrder, type LoadedSale } from "../commit/loadedCatalogOrder";
import { getSellableInventory } from "../sale/editedTransaction";
import { type CartFields, clearedCart, type PosSaleState, type PosStores } from "../sale/posSaleState";
import type { PosShell } from "../sale/posShell";
import type { LoadOptions } from "./catalogOrderQuestion";
import { buildFormCartLines } from "./formCartLines";
import { linkOrder } from "./loadedOrderLink";
import { readOrderShipping } from "./orderShipping";

const RESTAURANT_ORDER = "Este pedido ya pertenece a la operación del restaurante. Ábrelo desde Operación.";

/** Said in a store without an inventory, which has no cart. */
export const NEEDS_INVENTORY = "Activa Inventario para cobrar este pedido.";

/**
 * Brings what a buyer has sent into the cart, where it is sold, or put aside. False when it was refused, or when somebody is
 * asked something first: the answer loads it again.
 */
export function loadCatalogOrderIntoCart(stores: PosStores, order: StoreRow, options: LoadOptions = {}): boolean {
  if (leaveToOperation(stores, order, RESTAURANT_ORDER) || !mayReplaceCart(stores)) return false;
  const { sale, shell } = stores;
  const before = sale.getState();
  const { showNotification } = shell.getState().actions;
  if (!shell.getState().settings.inventoryEnabled) {
    showNotification(NEEDS_INVENTORY, "warning");
    return false;
  }
  const { fromDeletedHistory, editMode, combineWithCurrentCart, publicFormCampaignDecisions } = options;
  const isForm = isPublicFormRecord(order);
  const { cartCampaignDecision = before.cartCampaignDecision } = options;
  const counter = { ...shell.getState(), cartCampaignDecision, serviceMode: before.serviceMode };
  const form = isForm ? buildFormCartLines(order, counter, publicFormCampaignDecisions) : undefined;
  if (form?.choices.length && !publicFormCampaignDecisions) {
    sale.setState({ catalogOrderQuestion: { kind: "campaign-prices", order, options, choices: form.choices } });
    return false;
  }
  const lines = form?.lines ?? readOrderLines(order, shell.getState());
  // Loading an order without products must not remove those in the cart.
  const leavesCart = lines.length === 0 && before.cart.length > 0 && before.editingLayaway === null;
  if (leavesCart && !combineWithCurrentCart) {
    sale.setState({ catalogOrderQuestion: { kind: "combine", order, options } });
    return false;
  }

  const paid = readTerms(order);
  const { shippingQuoteSnapshot: quote } = paid;
  const terms: Partial<PosSaleState> = {
    // The buyer was promised these prices, so nobody is asked about campaigns.
    cartCampaignDecision: isForm ? cartCampaignDecision : "skip",
    ...readBuyer(order, isForm, shell.getState()),
    ...paid,
    // Measures that its products got since don't change what the buyer was told.
    shippingQuoteSnapshot: quote && { ...quote, quotedGoods: describeGoods(lines) },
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
  const { loadedSavedCartId, loadedSavedCartStates, loadedCatalogOrderId, loadedCatalogOrder } = before.sale;
  // The goods of an earlier order are in the cart. Only their own order returns what it reserved, and its buyer follows
  // it to this sale.
  const order = findLoadedCatalogOrder(before);
  const keepsOrder = order !== undefined && !isPublicFormRecord(order);
  return { loadedSavedCartId, loadedSavedCartStates, ...(keepsOrder && { loadedCatalogOrderId, loadedCatalogOrder }) };
}

/** The order's lines, at the prices promised to the buyer and with the products' present options. */
function readOrderLines(order: StoreRow, { data }: PosShell): CartLine[] {
  const items = asArray(order.items)
    .filter(isRecord)
    .map((item) => ({
      ...item,
      id: firstText(item.productId, item.inventoryId, item.id),
      price: item.price ?? item.unitPrice,
    }));
  // Goods that the catalog holds for this buyer can be sold to them.
  const sale = { editingLayaway: null, loadedCatalogOrder: order, loadedCatalogOrderId: order.id };
  const keys = new Set<string>();
  return relinkLinesToInventory(normalizeSaleItems(items), getSellableInventory(sale, data)).map((line, index) => {
    const ownKey = getMergeKey(line);
    const cartKey = keys.has(ownKey) ? `${ownKey}::${index}` : ownKey;
    keys.add(cartKey);
    return { ...line, cartKey };
  });
}

/** The buyer as the cart's customer. Only the sale makes them a customer of the store. */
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

/** The payment method that the buyer chose. */
export const readOrderedMethod = ({ source }: StoreRow): string => PAYMENT_METHODS.get(source) ?? "Efectivo";

/** The payment and delivery that the buyer chose. */
export function readTerms(order: StoreRow): Partial<CartFields> {
  const { amount, quote } = readOrderShipping(order);
  const buyer = getCatalogOrderBuyer(order);
  return {
    extraProfitAmount: roundAmount(order.extraProfitAmount),
    paymentMethod: readOrderedMethod(order),
    // A restaurant brings large orders for nothing.
    hasShipping: amount > 0 || quote !== null || toFields(order.shipping).enabled === true,
    shippingAmount: amount > 0 ? String(amount) : "",
    // If the sale is for somebody else, or another address, the carriers are asked again.
    shippingQuoteSnapshot: quote && { ...quote, quotedDestination: getDestination(buyer) },
    orderNote: firstText(order.orderNote, order.note).slice(0, LONGEST_ORDER_NOTE),
  };
}

/**
 * Shows other devices that somebody is working on the order. The cart has it, whether or not the cloud hears of that.
 */
async function markLoaded({ id }: StoreRow, { settings }: PosShell): Promise<void> {
  if (!isValidDocumentId(id)) return;
  const loadedBy = settings.selectedProfile?.name ?? "";
  const change = { status: "loaded", loadedAt: new Date().toISOString(), loadedBy };
  const entry = publicCatalogOrderDoc(id);
  await transactNow(entry, async (transaction) => {
    const stored = (await transaction.get(entry)).data();
    // If another device has sold the order or turned it down, it must not be reopened.
    if (stored && isOpenBuyerOrder(stored)) transaction.update(entry, change);
  }).catch(() => {});
}

function describeLeftOut(names: readonly string[]): string {
  const more = names.length > 2 ? "…" : "";
  return `No se agregaron por falta de stock: ${names.slice(0, 2).join(", ")}${more}.`;
}
