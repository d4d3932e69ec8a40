import { isVoid } from "../core/rules/orderState";
import { toIsoDateText } from "../ui/controls/calendarDates";
import { getPurchasePlaceKey, type PurchasePlace } from "./purchaseChoices";
import type { SupplierPurchaseLine, SupplierPurchaseRecord } from "./purchases";

interface Delivery {
  supplierId: string;
  /** The earliest day on which the delivery can have been recorded. */
  since: string;
  goods: readonly (PurchasePlace & { quantity: unknown })[];
  /** True for scanned goods, which are compared with typed purchases. Typed goods are compared with scanned ones. */
  isScanned: boolean;
}

/**
 * Finds a line that seems to record the same delivery already: the same quantity of the same product from the same
 * supplier. Typed purchases have no invoice number, so a person has to decide.
 */
export function findSameGoods(
  { supplierId, since, goods, isScanned }: Delivery,
  purchases: readonly SupplierPurchaseRecord[],
): SupplierPurchaseLine | undefined {
  if (!supplierId || !since) return undefined;
  const delivered = new Set(goods.map(describeGoods));
  return purchases
    .filter((purchase) => purchase.supplierId === supplierId && Boolean(purchase.invoiceFingerprint) !== isScanned)
    .filter((purchase) => toIsoDateText(purchase.createdAt) >= since && !isVoid(purchase))
    .flatMap(({ items }) => items)
    .find((item) => delivered.has(describeGoods(item)));
}

const describeGoods = ({ quantity, ...place }: Delivery["goods"][number]) =>
  `${getPurchasePlaceKey(place)} × ${Number(quantity)}`;
