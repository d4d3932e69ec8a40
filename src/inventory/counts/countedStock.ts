import { getCloudTime } from "../../core/backend/cloudTime";
import type { InventoryProduct, ProductPatch, StockCountMark } from "../../goods/model/productRecord";
import { roundStock } from "../../goods/stock/availableStock";
import { applyLotConsumption } from "../../goods/stock/stockLotConsumption";
import type { CorrectedUnits } from "./closeCount";
import { getStockCountKey } from "./countedItems";
import { fillShelf, readShelves, readStockChanges, sumChangesSince } from "./stockChanges";

/** The result of a count: how far all counts together have to correct the stock. */
export interface CountedStock extends Pick<StockCountMark, "correction" | "countedAt"> {
  /**
   * The counted units. Only the cloud uses them, since it knows best what has moved since. A device doesn't note the
   * changes that its own sales make.
   */
  physicalStock?: number;
  /** The id of the component. Empty for a product. */
  componentId: string;
}

interface CorrectedStock extends CorrectedUnits {
  patch: ProductPatch;
}

/**
 * Applies a count to the current stock. Units that were sold since stay sold, and what another count has corrected
 * meanwhile isn't corrected again. If the result is below 0, the stock is 0 until the units arrive that were sold from
 * it. Returns undefined if the product has changed into one that a count can't correct.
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
  // Somebody has counted the stock again since, and the later count stands.
  if (last.countedAt > countedAt) return { before, after: before, patch: {} };
  const changes = readStockChanges(product, key, before);
  const movedSince = sumChangesSince(changes, countedAt);
  const isKnown = physicalStock !== undefined && movedSince !== undefined;
  const expected = roundStock(isKnown ? physicalStock + movedSince : before + correction - last.correction);
  const after = Math.max(0, expected);
  const corrected = roundStock(last.correction + after - before);
  const mark: StockCountMark = { correction: corrected, countedAt };
  if (last.correction !== 0) mark.earlierCorrection = last.correction;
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
