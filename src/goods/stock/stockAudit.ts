import { isRecord, parseNonNegative } from "../../core/rules/cloudValues";
import { asArray, toText } from "../../core/rules/text";
import { readStoredJson, writeStored } from "../../core/runtime/deviceStorage";
import type { InventoryProduct, StockLot } from "../model/productRecord";
import { getVariantKey } from "../model/selectableVariants";
import { leaveOutDroppedLots } from "./soldLots";
import { getStockLotScopes, type StockLotScope } from "./stockLots";
import { createStockRevision } from "./stockRevision";

/** One value that somebody changed by hand. What sales do to a stock is told by the sales. */
export interface StockAuditChange {
  /** "product", a variant's key, or "lot:" with the lot's id. */
  scope: string;
  field: "stock" | "quantity" | "cost" | "price";
  before: number;
  after: number;
}

/** One saved change of one product. */
export interface StockAuditEntry {
  id: string;
  productId: string;
  createdAt: string;
  expiresAt: string;
  /** The name of the profile that made it. */
  actor: string;
  actorReference?: string;
  changes: StockAuditChange[];
}

/** A part of the history that the cloud keeps. */
export interface StockHistoryPage {
  entries: StockAuditEntry[];
  /** Leads to the next page; empty at the end. */
  cursor: string;
}

export const PRODUCT_SCOPE = "product";
export const LOT_SCOPE = "lot:";

export function diffStockAudit(before: InventoryProduct, after: InventoryProduct): StockAuditChange[] {
  const scopesBefore = new Map(getStockLotScopes(before).map((scope) => [scope.variantId, scope]));
  const { stockAuditRevision } = after;
  const isStockEdited = Boolean(stockAuditRevision) && stockAuditRevision !== before.stockAuditRevision;
  const ofScopes = getStockLotScopes(after).flatMap((scope) => {
    const old = scopesBefore.get(scope.variantId);
    if (!old) return [];
    // The next lot brings its own cost and price when its turn comes, which nobody has edited.
    const isSameLot = getActiveLotId(before, old) === getActiveLotId(after, scope);
    const priceFields = isSameLot ? (["cost", "price"] as const) : [];
    const fields = [...priceFields, ...(isStockEdited ? (["stock"] as const) : [])];
    return compare(scope.variantId || PRODUCT_SCOPE, fields, old, scope);
  });
  const stockLots = after.stockLots ?? [];
  return [...ofScopes, ...diffLots(leaveOutDroppedLots(before.stockLots ?? [], stockLots), stockLots)];
}

function getActiveLotId(product: InventoryProduct, { variantId }: StockLotScope): string {
  const variant = variantId && product.variants?.find((candidate) => getVariantKey(candidate) === variantId);
  return toText((variant || product).stockPriceLotActiveId).trim();
}

/** A lot that is missing on one side counts as empty there. */
function diffLots(before: readonly StockLot[], after: readonly StockLot[]): StockAuditChange[] {
  const ids = new Set([...before, ...after].map(({ id }) => id));
  const find = (lots: readonly StockLot[], id: string) => {
    const { quantity, cost, unitCost, price } = lots.find((lot) => lot.id === id) ?? {};
    return { quantity, cost: cost ?? unitCost, price };
  };
  return [...ids].flatMap((id) =>
    compare(`${LOT_SCOPE}${id}`, ["quantity", "cost", "price"], find(before, id), find(after, id)),
  );
}

function compare<Field extends StockAuditChange["field"]>(
  scope: string,
  fields: readonly Field[],
  before: Partial<Record<Field, unknown>>,
  after: Partial<Record<Field, unknown>>,
): StockAuditChange[] {
  return fields
    .map((field) => ({ scope, field, before: parseNonNegative(before[field]), after: parseNonNegative(after[field]) }))
    .filter((change) => change.before !== change.after);
}

/** Nothing where no stock, cost or price changed. */
export function createStockAuditEntry(
  before: InventoryProduct | undefined,
  after: InventoryProduct,
  { actor }: { actor: string },
): StockAuditEntry | undefined {
  const changes = diffStockAudit(before ?? { id: after.id, name: "" }, after);
  if (changes.length === 0) return undefined;
  const now = new Date();
  return {
    id: createStockRevision(),
    productId: after.id,
    createdAt: now.toISOString(),
    expiresAt: addThreeMonthsClamped(now).toISOString(),
    actor: actor || "Perfil local",
    changes,
  };
}

/** The same day three months later, or the last day of a shorter month. */
export function addThreeMonthsClamped(date: Date): Date {
  const moved = new Date(date);
  moved.setUTCDate(1);
  moved.setUTCMonth(moved.getUTCMonth() + 3);
  const lastDay = new Date(Date.UTC(moved.getUTCFullYear(), moved.getUTCMonth() + 1, 0)).getUTCDate();
  moved.setUTCDate(Math.min(date.getUTCDate(), lastDay));
  return moved;
}

export const isUnexpired = ({ expiresAt }: StockAuditEntry, now: Date) => Date.parse(expiresAt) > now.getTime();

export const getStockAuditStorageKey = (ownerUid: string, storeId: string) =>
  `quorvi:stock-audit:${encodeURIComponent(ownerUid)}:${encodeURIComponent(storeId)}`;

interface SavedProduct {
  /** Missing for a new product. */
  before: InventoryProduct | undefined;
  after: InventoryProduct;
  actor: string;
}

/** Notes what the product's editor changed on this device. Throws when the device can't keep it. */
export function recordStockAudit(ownerUid: string, storeId: string, { before, after, actor }: SavedProduct): void {
  const entry = createStockAuditEntry(before, after, { actor });
  if (!entry) return;
  const entries = [entry, ...readStockAuditEntries(ownerUid, storeId)];
  if (!writeStored(getStockAuditStorageKey(ownerUid, storeId), JSON.stringify(entries))) {
    throw new Error("stock-audit-not-kept");
  }
}

/** Entries of one product or of all, the newest first. Removes those that have expired. */
export function readStockAuditEntries(ownerUid: string, storeId: string, productId = ""): StockAuditEntry[] {
  const key = getStockAuditStorageKey(ownerUid, storeId);
  const stored = asArray(readStoredJson(key)).filter(isRecord) as unknown as StockAuditEntry[];
  const now = new Date();
  const kept = stored.filter((entry) => isUnexpired(entry, now));
  if (kept.length < stored.length) writeStored(key, JSON.stringify(kept));
  return productId ? kept.filter((entry) => entry.productId === productId) : kept;
}
