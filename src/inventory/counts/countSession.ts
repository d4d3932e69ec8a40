import { getCloudTime } from "../../core/backend/cloudTime";
import { isRecord } from "../../core/rules/cloudValues";
import { drawRandomCharacters } from "../../core/rules/codes";
import { firstText } from "../../core/rules/text";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { roundStock } from "../../goods/stock/availableStock";
import {
  type ComponentSource,
  type CountedRecord,
  describeItem,
  getStockCountKey,
  getUncorrectedStock,
  type VerificationItemType,
  type VerificationProductKind,
} from "./countedItems";
import { getCountTime } from "./stockChanges";

/** The status of an item in a count. */
const INVENTORY_VERIFICATION_STATUSES = Object.freeze({
  PENDING: "pending",
  CORRECT: "correct",
  DISCREPANCY: "discrepancy",
} as const);

/** What happens to a difference when the count is closed. */
const INVENTORY_VERIFICATION_RESOLUTIONS = Object.freeze({
  ADJUST: "adjust",
  KEEP: "keep",
  PENDING: "pending",
} as const);

type ValueOf<Values> = Values[keyof Values];
export type VerificationStatus = ValueOf<typeof INVENTORY_VERIFICATION_STATUSES>;
export type VerificationResolution = ValueOf<typeof INVENTORY_VERIFICATION_RESOLUTIONS>;
export type StatusFilter = VerificationStatus | "all";

/** The profile of the person who counts. */
export interface CountingProfile {
  id?: string;
  name?: string;
  displayName?: string;
}

export const getCountingName = (profile: CountingProfile | null | undefined) =>
  firstText(profile?.name, profile?.displayName);

/**
 * The counted units of an item, with its stock at that moment. Sales go on, so the count isn't compared with a later
 * stock.
 */
interface InventoryVerificationCountItem extends ComponentSource {
  productId: string;
  productNameSnapshot: string;
  categorySnapshot: string;
  skuOrBarcode: string;
  virtualStock: number;
  /** The stock without the corrections of earlier counts. */
  uncorrectedStock: number;
  physicalStock: number;
  difference: number;
  status: "correct" | "discrepancy";
  note: string;
  countedAt: string;
  itemType: VerificationItemType;
  productKind: VerificationProductKind;
  directAdjustmentAllowed: boolean;
}

/** A count in progress. Each device has one for each store, and keeps it until it is closed. */
export interface InventoryVerificationSession {
  schemaVersion: 1;
  sessionId: string;
  storeId: string;
  startedAt: string;
  updatedAt: string;
  startedByProfileId: string;
  startedByProfileName: string;
  mode: "manual" | "random";
  /** The counted items by their ids. */
  items: Readonly<Record<string, InventoryVerificationCountItem>>;
  /** The item that was opened last. */
  currentProductId: string;
  filters: { searchTerm: string; status: StatusFilter };
}

interface SessionStart {
  storeId?: string;
  profile?: CountingProfile | null;
  mode?: string;
  now?: string;
}

export function createVerificationSession({
  storeId = "",
  profile,
  mode,
  now = new Date().toISOString(),
}: SessionStart = {}): InventoryVerificationSession {
  return {
    schemaVersion: 1,
    sessionId: `inv-ver-${Date.parse(now)}-${drawRandomCharacters(6)}`,
    storeId: storeId.trim(),
    startedAt: now,
    updatedAt: now,
    startedByProfileId: firstText(profile?.id),
    startedByProfileName: getCountingName(profile),
    mode: mode === "random" ? "random" : "manual",
    items: {},
    currentProductId: "",
    filters: { searchTerm: "", status: "all" },
  };
}

/** Reads a count as the device stored it. If there is none, a new one begins. */
export function normalizeVerificationSession(stored: unknown, start: SessionStart = {}): InventoryVerificationSession {
  const fresh = createVerificationSession(start);
  if (!isRecord(stored)) return fresh;
  const { items, filters } = stored as Partial<InventoryVerificationSession>;
  return {
    ...fresh,
    ...stored,
    schemaVersion: 1,
    items: isRecord(items) ? items : {},
    filters: { ...fresh.filters, ...(isRecord(filters) && filters) },
  };
}

interface NewCount {
  draft: InventoryVerificationSession;
  /** The product as the inventory has it at this moment. */
  product: CountedRecord;
  inventoryItems: readonly InventoryProduct[];
  physicalStock: number;
  note?: string;
  now?: string;
}

/** Records how many units were counted. An earlier count of the same item is replaced. */
export function recordVerificationCount({
  draft,
  product,
  inventoryItems,
  physicalStock: counted,
  note = "",
  // This is the cloud's time, because the later of two counts is right, even if a device's clock is slow.
  now = getCloudTime(),
}: NewCount): InventoryVerificationSession {
  if (!product.id) return draft;
  const {
    productId,
    productName,
    categoryName,
    codes,
    virtualStock,
    sortTime,
    product: record,
    ...kind
  } = describeItem(product, inventoryItems);
  const physicalStock = Number.isFinite(counted) ? counted : 0;
  const difference = roundStock(physicalStock - virtualStock);
  const item: InventoryVerificationCountItem = {
    ...kind,
    productId,
    productNameSnapshot: productName,
    categorySnapshot: categoryName,
    skuOrBarcode: codes[0] ?? "",
    virtualStock,
    uncorrectedStock: getUncorrectedStock(record),
    physicalStock,
    difference,
    status: difference === 0 ? "correct" : "discrepancy",
    note: note.trim(),
    countedAt: getCountTime(record, getStockCountKey(record.sourceComponentId), now),
  };
  return { ...draft, items: { ...draft.items, [productId]: item }, currentProductId: productId, updatedAt: now };
}

/** Changes the note of a counted item, and leaves its count as it was. */
export function noteVerificationCount(
  draft: InventoryVerificationSession,
  productId: string,
  note: string,
): InventoryVerificationSession {
  const item = draft.items[productId];
  if (!item) return draft;
  const items = { ...draft.items, [productId]: { ...item, note: note.trim() } };
  return { ...draft, items, updatedAt: new Date().toISOString() };
}
