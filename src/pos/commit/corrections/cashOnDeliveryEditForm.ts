import { type Fields, toFields } from "../../../core/rules/cloudValues";
import { readAmount, roundAmount, subtractAmount, toAmount } from "../../../core/rules/recordAmounts";
import { asArray, firstText } from "../../../core/rules/text";
import { getCartItemOriginalPrice } from "../../../sales/records/cartLinePrice";
import type { SaleItem } from "../../../sales/records/saleItems";
import { getOrderShippingCharges } from "../../../shipping/shippingCharges";
import type { CashOnDeliveryEditDraft } from "./cashOnDeliveryEdit";

/** The fields that can be changed in an order paid at the door. */
type CashOnDeliveryEditForm = Required<
  Pick<
    CashOnDeliveryEditDraft,
    | "items"
    | "discountPercent"
    | "isShippingFree"
    | "extraProfitAmount"
    | "shippingAmount"
    | "shippingProviderAmount"
    | "shippingCity"
  >
>;

/** The order as somebody begins to change it. Its lines keep all that they hold. */
export function buildCashOnDeliveryEditForm(order: Fields): CashOnDeliveryEditForm {
  const { amount, providerAmount } = getOrderShippingCharges(order);
  return {
    items: asArray(order.items)
      .map(toFields)
      .map(readLine)
      .filter(({ quantity }) => quantity > 0),
    discountPercent: String(Math.min(100, getStoredDiscountPercent(order))),
    isShippingFree: isShippingGivenBack(order, amount),
    extraProfitAmount: roundAmount(order.extraProfitAmount),
    shippingAmount: String(amount),
    shippingProviderAmount: providerAmount,
    shippingCity: firstText(toFields(order.shipping).city, toFields(order.customerSnapshot).city),
  };
}

/**
 * Returns whether the discount is the price of the shipping, which the store pays. A typed discount can be the same
 * amount: newer records say which it is, and of older ones only the amounts tell.
 */
export function isShippingGivenBack(
  { freeShippingAdjustment, promotionCampaign, discountAmount, subtotal }: Fields,
  shippingAmount: number,
): boolean {
  if (promotionCampaign || toFields(freeShippingAdjustment).source === "none") return false;
  const discount = toAmount(discountAmount);
  return discount > 0 && discount === Math.min(shippingAmount, toAmount(subtotal));
}

/** The percentage by which the whole order is cheaper. A campaign's own is for its goods alone. */
export function getStoredDiscountPercent({
  promotionCampaign,
  discountPercent,
  discountAmount,
  subtotal,
}: Fields): number {
  const discount = readAmount(discountAmount);
  const isOfCampaign = Boolean(promotionCampaign) && discount !== undefined && toAmount(subtotal) > 0;
  return isOfCampaign ? (discount / toAmount(subtotal)) * 100 : toAmount(discountPercent);
}

/** The lines with one of them changed. If it shows its discount, it shows the right one at another price, too. */
export function updateCashOnDeliveryEditLine(
  items: readonly SaleItem[],
  index: number,
  change: Partial<Pick<SaleItem, "quantity" | "price">>,
): SaleItem[] {
  return items.map((line, position) => {
    if (position !== index) return line;
    const { price } = change;
    if (price === undefined || line.unitDiscountAmount === undefined) return { ...line, ...change };
    const originalUnitPrice = Math.max(getCartItemOriginalPrice(line), price);
    return { ...line, ...change, originalUnitPrice, unitDiscountAmount: subtractAmount(originalUnitPrice, price) };
  });
}

function readLine(line: Fields): SaleItem {
  return { ...(line as Partial<SaleItem> as SaleItem), quantity: toAmount(line.quantity), price: toAmount(line.price) };
}
