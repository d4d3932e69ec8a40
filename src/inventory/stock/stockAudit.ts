import { isRecord } from "../../core/rules/cloudValues";
import { asArray } from "../../core/rules/text";
import { readStoredJson, writeStored } from "../../core/runtime/deviceStorage";

/** Who changed the stock, cost or price of a product on this device, for three months. */
export interface StockAuditEntry {
  id: string;
  productId: string;
  createdAt: string;
  expiresAt: string;
  actor: string;
  changes: { scope: string; field: string; before: number; after: number }[];
}

export function getStockAuditStorageKey(ownerUid: string, storeId: string): string {
  return `quorvi:stock-audit:${encodeURIComponent(ownerUid)}:${encodeURIComponent(storeId)}`;
}

/** Of one product or of all. What has expired goes on the way. */
export function readStockAuditEntries(ownerUid: string, storeId: string, productId = ""): StockAuditEntry[] {
  const key = getStockAuditStorageKey(ownerUid, storeId);
  const stored = asArray(readStoredJson(key)).filter(isRecord) as unknown as StockAuditEntry[];
  const kept = stored.filter(({ expiresAt }) => Date.parse(expiresAt) > Date.now());
  if (kept.length < stored.length) writeStored(key, JSON.stringify(kept));
  return productId ? kept.filter((entry) => entry.productId === productId) : kept;
}
