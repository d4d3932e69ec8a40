import type { StoreRecord } from "../core/rules/accountRecords";

export const USUAL_STOCK_THRESHOLD = 20;

/** From how many units on a store wants to hear that something runs out. */
export const readStockAlertThreshold = ({ stockAlertThreshold }: StoreRecord): number =>
  Math.max(0, Number(stockAlertThreshold) || USUAL_STOCK_THRESHOLD);

/** What a sale makes of one product, as far as it matters here. */
interface StockChange {
  productId: string;
  before: { stock?: unknown };
  after: { stock?: unknown };
}

export interface StockAlert {
  eventType: "inventory_out_of_stock_detected" | "inventory_low_stock_detected";
  productId: string;
  dedupeKey: string;
}

interface AlertSettings {
  storeId: string;
  /** Nobody is warned before the end where it is 0. */
  threshold: number;
  source: string;
  now?: Date;
}

/** A large sale doesn't flood the phones of those who look after the stock. */
const MOST_ALERTED_PRODUCTS = 5;

/** The products that have just run out, or come down to the last units: each once a day. */
export function findStockAlerts(changes: readonly StockChange[], settings: AlertSettings): StockAlert[] {
  const { storeId, threshold, source, now = new Date() } = settings;
  const day = now.toISOString().slice(0, 10);
  return changes.slice(0, MOST_ALERTED_PRODUCTS).flatMap(({ productId, before, after }): StockAlert[] => {
    const [had, left] = [readStock(before), readStock(after)];
    if (!Number.isFinite(had) || !Number.isFinite(left)) return [];
    if (left <= 0 && had > 0) {
      const eventType = "inventory_out_of_stock_detected";
      return [{ eventType, productId, dedupeKey: [eventType, storeId, productId, day].join(":") }];
    }
    if (left <= 0 || left > threshold || had <= threshold) return [];
    const eventType = "inventory_low_stock_detected";
    return [{ eventType, productId, dedupeKey: [eventType, storeId, productId, threshold, day, source].join(":") }];
  });
}

const readStock = ({ stock }: StockChange["before"]) => Number(stock ?? Number.NaN);
