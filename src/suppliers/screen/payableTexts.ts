import { firstText, toText } from "../../core/rules/text";
import { formatDateFieldLabel, toIsoDateText } from "../../ui/controls/calendarDates";
import type { SupplierPayableRecord } from "../payables";
import type { SupplierPurchaseRecord } from "../purchases";

/** Until when it is to be paid: a day still counts while it lasts. */
export function describeDueDate({ dueDate }: SupplierPayableRecord): { text: string; isOverdue: boolean } {
  const day = toIsoDateText(dueDate);
  if (!day) return { text: "Sin fecha de pago", isOverdue: false };
  const isOverdue = day < toIsoDateText(new Date());
  return { text: `${isOverdue ? "Venció" : "Vence"} el ${formatDateFieldLabel(day)}`, isOverdue };
}

/** What was bought with it, or when, where the device doesn't have that purchase. */
export function describeBoughtGoods(
  { purchaseId, createdAt }: SupplierPayableRecord,
  purchases: readonly SupplierPurchaseRecord[],
): string {
  const purchase = purchases.find(({ id }) => id === purchaseId);
  const [first, ...others] = new Set((purchase?.items ?? []).map(({ productName }) => toText(productName)));
  if (first) return others.length ? `${first} y ${others.length} más` : first;
  const day = formatDateFieldLabel(firstText(purchase?.createdAt, createdAt));
  return day && `Compra del ${day}`;
}
