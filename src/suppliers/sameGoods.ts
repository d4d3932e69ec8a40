import { toIsoDateText } from "../ui/controls/calendarDates";
import { getPurchasePlaceKey, type PurchasePlace } from "./purchaseChoices";
import type { SupplierPurchaseLine, SupplierPurchaseRecord } from "./purchases";

interface Delivery {
  supplierId: string;
  /** The earliest day on which it can have been recorded. */
  since: string;
  goods: readonly (PurchasePlace & { quantity: unknown })[];
  /** Goods that were scanned are looked for among those that were typed, and the other way round. */
  isScanned: boolean;
}

/**
 * What of a delivery seems to be recorded already: as many of the same, from the same supplier. What is typed by hand has no
 * invoice's number, so that only a person can tell.
 */
export function findSameGoods(
  { supplierId, since, goods, isScanned }: Delivery,
  purchases: readonly SupplierPurchaseRecord[],
): SupplierPurchaseLine | undefined {
  if (!supplierId || !since) return undefined;
  const delivered = new Set(goods.map(describeGoods));
  return purchases
    .filter((purchase) => purchase.supplierId === supplierId && Boolean(purchase.invoiceFingerprint) !== isScanned)
    .filter(({ createdAt }) => toIsoDateText(createdAt) >= since)
    .flatMap(({ items }) => items)
    .find((item) => delivered.has(describeGoods(item)));
}

const describeGoods = ({ quantity, ...place }: Delivery["goods"][number]) =>
  `${getPurchasePlaceKey(place)} × ${Number(quantity)}`;
