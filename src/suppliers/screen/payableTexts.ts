import { asArray, firstText, toText } from "../../core/rules/text";
import { formatDateFieldLabel, toIsoDateText } from "../../ui/controls/calendarDates";
import type { SupplierPayableRecord } from "../payables";
import type { SupplierPurchaseRecord } from "../purchases";

/** Describes when a debt is due. It is overdue only after that day has ended. */
export function describeDueDate({ dueDate }: SupplierPayableRecord): { text: string; isOverdue: boolean } {
  const day = toIsoDateText(dueDate);
  if (!day) return { text: "Sin fecha de pago", isOverdue: false };
  const isOverdue = day < toIsoDateText(new Date());
  return { text: `${isOverdue ? "Venció" : "Vence"} el ${formatDateFieldLabel(day)}`, isOverdue };
}

/**
 * Names the goods of the purchase that made the debt. When the device doesn't have that purchase, it gives the date.
 */
export function describeBoughtGoods(
  { purchaseId, createdAt }: SupplierPayableRecord,
  purchases: readonly SupplierPurchaseRecord[],
): string {
  const purchase = purchases.find(({ id }) => id === purchaseId);
  const day = formatDateFieldLabel(firstText(purchase?.createdAt, createdAt));
  return nameGoods(purchase) || (day && `Compra del ${day}`);
}

function nameGoods(purchase: SupplierPurchaseRecord | undefined): string {
  const [first, ...others] = new Set(asArray(purchase?.items).map((line) => toText(line?.productName)));
  return first && others.length ? `${first} y ${others.length} más` : (first ?? "");
}

/** Tells a purchase from others of the same supplier. */
export const describePurchase = (purchase: SupplierPurchaseRecord): string =>
  [formatDateFieldLabel(firstText(purchase.createdAt)), nameGoods(purchase)].filter(Boolean).join(" · ");
