import { type Fields, toFields } from "../core/rules/cloudValues";
import { toAmount } from "../core/rules/recordAmounts";
import { asArray, firstText } from "../core/rules/text";
import type { SaleItem } from "../pos/records/saleItems";
import type { CashOnDeliveryEditDraft } from "./cashOnDeliveryEdit";
import { getOrderShippingCharges } from "./money/orderMoney";

/** What can be changed in an order that is paid at the door. */
type CashOnDeliveryEditForm = Required<
  Pick<
    CashOnDeliveryEditDraft,
    "items" | "discountPercent" | "extraProfitAmount" | "shippingAmount" | "shippingProviderAmount" | "shippingCity"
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
    discountPercent: String(Math.min(100, toAmount(order.discountPercent))),
    extraProfitAmount: Math.round(toAmount(order.extraProfitAmount)),
    shippingAmount: String(amount),
    shippingProviderAmount: providerAmount,
    shippingCity: firstText(toFields(order.shipping).city, toFields(order.customerSnapshot).city),
  };
}

function readLine(line: Fields): SaleItem {
  return { ...(line as Partial<SaleItem> as SaleItem), quantity: toAmount(line.quantity), price: toAmount(line.price) };
}
