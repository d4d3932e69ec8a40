import { toIsoDateText } from "../../../ui/controls/calendarDates";
import { getPurchasePlaceKey, type PurchasePlace } from "../../purchaseChoices";
import type { SupplierPurchaseLine, SupplierPurchaseRecord } from "../../purchases";
import type { InvoiceToApply } from "./applyInvoice";

/**
 * What of an incoming invoice somebody seems to have entered by hand, since its day: as many of the same, from the same
 * supplier. No number tells whether it is that invoice, so that only a person can.
 */
export function findTypedGoods(
  { reviewed, mappings, application: { supplierId } }: InvoiceToApply,
  purchases: readonly SupplierPurchaseRecord[],
): SupplierPurchaseLine | undefined {
  const { direction, issueDate, lines } = reviewed;
  if (direction !== "inbound" || !issueDate || !supplierId) return undefined;
  const received = new Set(
    mappings.flatMap((mapping, index) => (mapping.productId ? describeGoods(mapping, lines[index]?.quantity) : [])),
  );
  return purchases
    .filter((purchase) => purchase.supplierId === supplierId && !purchase.invoiceFingerprint)
    .filter(({ createdAt }) => toIsoDateText(createdAt) >= issueDate)
    .flatMap(({ items }) => items)
    .find((item) => received.has(describeGoods(item, item.quantity)));
}

const describeGoods = (place: PurchasePlace, quantity: number | null | undefined) =>
  `${getPurchasePlaceKey(place)} × ${quantity}`;
