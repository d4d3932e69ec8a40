import { getCloudTime } from "../../core/backend/cloudTime";
import type { InventoryProduct, ProductPatch, StockCountMark } from "../../goods/model/productRecord";
import { roundStock } from "../../goods/stock/availableStock";
import { applyLotConsumption } from "../../goods/stock/stockLotConsumption";
import type { CorrectedUnits } from "./closeCount";
import { getStockCountKey } from "./countedItems";
import { fillShelf, readShelves, readStockChanges, sumChangesSince } from "./stockChanges";

/** What a count says of a stock: how far all counts together have to correct it. */
export interface CountedStock extends Pick<StockCountMark, "correction" | "countedAt"> {
  /** What lay there. The cloud knows best what has moved since; on the device, its own sales are noted nowhere else. */
  physicalStock?: number;
  /** Empty for a product. */
  componentId: string;
}

interface CorrectedStock extends CorrectedUnits {
  patch: ProductPatch;
}

/**
 * Works a count into the stock as it is by now: what was sold since has left it rightly, and what another count has
 * corrected meanwhile isn't missing once more. A shelf that should hold less than nothing is empty until the units arrive that
 * were sold from it. Undefined where the product has become one that a count doesn't correct.
 */
export function correctCountedStock(
  product: InventoryProduct,
  { componentId, correction, countedAt, physicalStock }: CountedStock,
  now = getCloudTime(),
): CorrectedStock | undefined {
  const key = getStockCountKey(componentId);
  const before = readShelves(product).get(key);
  if (before === undefined) return undefined;
  const last = product.stockCounts?.[key] ?? { correction: 0, countedAt: "" };
  // Somebody has counted it again since.
  if (last.countedAt > countedAt) return { before, after: before, patch: {} };
  const changes = readStockChanges(product, key, before);
  const movedSince = sumChangesSince(changes, countedAt);
  const isKnown = physicalStock !== undefined && movedSince !== undefined;
  const expected = roundStock(isKnown ? physicalStock + movedSince : before + correction - last.correction);
  const after = Math.max(0, expected);
  const corrected = roundStock(last.correction + after - before);
  const mark: StockCountMark = { correction: corrected, countedAt };
  if (expected < 0) mark.soldUnheard = { units: -expected, until: now };
  return {
    before,
    after,
    correction: corrected,
    patch: {
      ...applyLotConsumption(product, fillShelf(product, key, after)),
      stockCounts: { ...product.stockCounts, [key]: mark },
      stockChanges: { ...product.stockChanges, [key]: { ...changes, stock: after } },
    },
  };
}
