/*
 * Turns a sale's state into sections that a receipt or a quotation can show, and wraps them in a
 * request for the printer. The figures come from one call to getPosTotals, so subtotal, discount,
 * surcharge and total belong together. Each cart line becomes an item with its choices and
 * discounts as rows beneath it. A sold cart and a quotation share this path and differ in their
 * titles and in whether the lines show their part of the discount.
 */
import { toFields } from "../../core/rules/cloudValues";
import { MIXED_PAYMENT_METHOD, STORE_CREDIT_METHOD } from "../../core/rules/methodNames";
import { formatMoney, formatPercent } from "../../core/rules/money";
import { firstText } from "../../core/rules/text";
import { getReceiptTitle } from "../../sales/receipts/orderReceipt";
import { listPartialPayment } from "../../sales/receipts/partialPayment";
import type { ReceiptItem, ReceiptPrintRequest, ReceiptSection } from "../../sales/receipts/receipt";
import type { CartLine } from "../../sales/records/cartLine";
import { getCartItemDiscountLabel, getCartItemUnitDiscount } from "../../sales/records/cartLinePrice";
import { describeLineQuantity } from "../../sales/records/lineQuantity";
import { getQuoteCarrierBrand } from "../../shipping/carrierBrands";
import { getCartLineKey } from "../cart/cartLines";
import { sortManualCartItemsLast } from "../cart/manual/manualCartItems";
import { readCreditTerms } from "../commit/creditTerms";
import { getPaymentLabel } from "../payment/paymentMethods";
import type { PosSaleState } from "../sale/posSaleState";
import type { PosShell } from "../sale/posShell";
import type { PosTotals } from "../sale/posTotals";
import { getPosTotals } from "../sale/posTotals";
import { prorateCartDiscount } from "./discountShares";
import { buildCartLineSelectionRows, type SelectionRow } from "./lineSelections";

/** A cart with its prices, and all that a receipt or a quotation says of it. */
export interface CartReceiptSection extends Required<Omit<ReceiptSection, "items" | "notes" | "hideTotals">> {
  /**
   * Narrower than the items of a plain receipt: these also carry their selection rows.
   */
  items: CartReceiptItem[];
}

/**
 * The rows keep label and value apart, while details holds the same rows as joined text. A change
 * to one has to reach the other.
 */
export interface CartReceiptItem extends Required<Omit<ReceiptItem, "hideAmount">> {
  selectionRows: SelectionRow[];
}

/**
 * The receipt of what was sold. It names the cart's discount once, above the total, since nobody compares the lines any
 * more.
 */
export function buildSoldCartPrintRequest(
  sale: PosSaleState,
  shell: PosShell,
  orderNumber: string,
): ReceiptPrintRequest {
  // Without the split there are no shares, so buildItem falls back to 0 and adds no discount row.
  const section = buildCartReceiptSection(sale, shell, { splitsDiscount: false });
  return buildCartPrintRequest([{ ...section, title: getReceiptTitle(orderNumber) }], shell);
}

/** What the printer needs besides the sections: the store that they come from, and its settings. */
export function buildCartPrintRequest(sections: CartReceiptSection[], { settings }: PosShell): ReceiptPrintRequest {
  const { receiptPrintSettings, storeName, storeAddress, storeLogo } = settings;
  return {
    sections,
    settings: receiptPrintSettings,
    storeName,
    storeAddress,
    storeLogo,
    printerTarget: receiptPrintSettings.printerLabel,
  };
}

/** The cart as it is. With `splitsDiscount`, each line names its share of the cart's discount. */
export function buildCartReceiptSection(
  sale: PosSaleState,
  shell: PosShell,
  { splitsDiscount }: { splitsDiscount: boolean },
): CartReceiptSection {
  // A typed search stands in for the customer's name when none was selected, and the fallback is
  // used only when both are empty.
  const { selectedCustomer, customerSearch, shippingQuoteSnapshot } = sale;
  const { restaurantMode } = shell.settings;
  const totals = getPosTotals(sale, shell);
  const partyFallback = restaurantMode ? "Comensal general" : "General";
  // Each level of the shipping quote goes through toFields, because a sale may have no quote, or
  // one without a request. The city then comes from the customer.
  const { quoteRequest } = toFields(shippingQuoteSnapshot);
  // The shares are matched to the lines by position, so both must use this sorted list; sharing
  // out sale.cart instead would put amounts under the wrong products.
  const lines = sortManualCartItemsLast(sale.cart);
  const discountShares = splitsDiscount ? prorateCartDiscount(lines, totals.discountAmount) : [];
  // The percentage is rounded for reading only: 12.345 shows as 12,35%, while the shares are
  // divided from the discount amount in the totals.
  const discountLabel = `Descuento de ${formatPercent(totals.discountPercent)}`;
  // The key and the empty title suit a section that stands alone. Callers that show two sections,
  // or a sold order, overwrite them.
  return {
    key: "current",
    title: "",
    customerName: firstText(selectedCustomer?.name, customerSearch) || partyFallback,
    partyLabel: restaurantMode ? "Comensal / mesa" : "Cliente",
    partyFallback,
    itemFallback: restaurantMode ? "Plato o bebida" : "Producto",
    dateText: new Date().toLocaleString(),
    paymentMethod: getPaymentLabel(sale.paymentMethod, shell.settings) || "Efectivo",
    paymentBreakdown: listPayments(sale, totals),
    subtotal: totals.cartSubtotal,
    discountAmount: totals.discountAmount,
    discountPercent: totals.discountPercent,
    extraProfitAmount: totals.extraProfitAmount,
    shippingTotal: totals.shippingTotal,
    shippingCarrierName: getQuoteCarrierBrand(shippingQuoteSnapshot)?.label ?? "",
    shippingCity: firstText(toFields(toFields(quoteRequest).destino).nombre, selectedCustomer?.city),
    cardSurchargeAmount: totals.cardSurchargeAmount,
    cardSurchargePercent: totals.cardSurchargePercent,
    total: totals.cartTotal,
    items: lines.map((line, index) => buildItem(line, discountLabel, discountShares[index])),
  };
}

/** The share of each method in a mixed payment, or what is still owed. */
function listPayments(sale: PosSaleState, totals: PosTotals) {
  // The payment method is asked first, so a mixed or store credit sale never reaches the down
  // payment of an advance order below.
  if (sale.paymentMethod === MIXED_PAYMENT_METHOD) return totals.paymentBreakdown;
  if (sale.paymentMethod === STORE_CREDIT_METHOD) {
    const { downPayment } = readCreditTerms({ sale, totals });
    // A first payment above the total leaves 0 owed, not a negative balance. With a total of 5,000
    // and 2,000 paid, 3,000 is owed.
    return listPartialPayment(downPayment, Math.max(0, totals.cartTotal - downPayment), "Abono inicial");
  }
  const { isAdvanceOrder, downPayment, balanceAfterDownPayment } = totals;
  // A sale that is paid in full with one method has no breakdown.
  return isAdvanceOrder ? listPartialPayment(downPayment, balanceAfterDownPayment) : [];
}

function buildItem(line: CartLine, discountLabel: string, discountShare = 0): CartReceiptItem {
  const { name, price } = line;
  const key = getCartLineKey(line);
  const { quantity, quantityLabel, weightUnitDetail } = describeLineQuantity(line);
  const unitDiscountLabel = getCartItemDiscountLabel(line);
  const selectionRows = buildCartLineSelectionRows(line);
  // The label already holds the amount, so the value stays empty. The rows are a new array from
  // each call, so adding to them changes nothing in the cart.
  if (unitDiscountLabel) selectionRows.push({ key: `item-discount:${key}`, label: unitDiscountLabel, value: "" });
  // A line that costs nothing gets a share of 0 and no row.
  if (discountShare > 0) {
    selectionRows.push({ key: `discount:${key}`, label: discountLabel, value: `-${formatMoney(discountShare)}` });
  }
  const details = selectionRows.map(({ label, value }) => (value ? `${label} ${value}` : label));
  // The line total is before the cart's discount: 2 at 25,000 give 50,000 even when a row below
  // names a share of 6,173. The section takes that discount off once, in its total.
  return {
    id: key,
    name,
    quantity,
    quantityLabel,
    price,
    lineTotal: price * quantity,
    unitDiscountAmount: getCartItemUnitDiscount(line),
    weightUnitDetail,
    selectionRows,
    details: weightUnitDetail ? [...details, weightUnitDetail] : details,
  };
}
