import type { StoreRecord } from "../core/rules/accountRecords";

export const USUAL_STOCK_THRESHOLD = 20;

/** Returns the number of units at which a store wants to be warned that a product is running out. */
export const readStockAlertThreshold = ({ stockAlertThreshold }: StoreRecord): number =>
  Math.max(0, Number(stockAlertThreshold) || USUAL_STOCK_THRESHOLD);

/** The stock of a product before and after a sale. */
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
  /** The number of units at which to warn. With 0, there is only a notice when nothing is left. */
  threshold: number;
  source: string;
  now?: Date;
}

/**
 * The largest number of products that one sale can report, so that it doesn't flood the phones of those who manage the
 * stock.
 */
const MOST_ALERTED_PRODUCTS = 5;

/** Finds the products that have just run out or have reached the threshold. Each is reported once a day. */
export function findStockAlerts(changes: readonly StockChange[], settings: AlertSettings): StockAlert[] {
  const { storeId, threshold, source, now = new Date() } = settings;
  const day = now.toISOString().slice(0, 10);
  const alerts = changes.flatMap(({ productId, before, after }): StockAlert[] => {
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
  return alerts.slice(0, MOST_ALERTED_PRODUCTS);
}

const readStock = ({ stock }: StockChange["before"]) => Number(stock ?? Number.NaN);
