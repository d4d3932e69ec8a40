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

/** What a count says of one item. */
const INVENTORY_VERIFICATION_STATUSES = Object.freeze({
  PENDING: "pending",
  CORRECT: "correct",
  DISCREPANCY: "discrepancy",
} as const);

/** What becomes of a difference when the count is closed. */
const INVENTORY_VERIFICATION_RESOLUTIONS = Object.freeze({
  ADJUST: "adjust",
  KEEP: "keep",
  PENDING: "pending",
} as const);

type ValueOf<Values> = Values[keyof Values];
export type VerificationStatus = ValueOf<typeof INVENTORY_VERIFICATION_STATUSES>;
export type VerificationResolution = ValueOf<typeof INVENTORY_VERIFICATION_RESOLUTIONS>;
export type StatusFilter = VerificationStatus | "all";

/** Whoever counts. */
export interface CountingProfile {
  id?: string;
  name?: string;
  displayName?: string;
}

export const getCountingName = (profile: CountingProfile | null | undefined) =>
  firstText(profile?.name, profile?.displayName);

/** What lay there when somebody counted it. Sales go on, so that it isn't compared with the stock of a later moment. */
interface InventoryVerificationCountItem extends ComponentSource {
  productId: string;
  productNameSnapshot: string;
  categorySnapshot: string;
  skuOrBarcode: string;
  virtualStock: number;
  /** Without what counts had corrected by then. */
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

/** A count that is under way. Each device has its own, one for each store, and keeps it until it is closed. */
export interface InventoryVerificationSession {
  schemaVersion: 1;
  sessionId: string;
  storeId: string;
  startedAt: string;
  updatedAt: string;
  startedByProfileId: string;
  startedByProfileName: string;
  mode: "manual" | "random";
  /** By the ids of what was counted. */
  items: Readonly<Record<string, InventoryVerificationCountItem>>;
  /** What was open last. */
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

/** A count as the device kept it, or a new one where it kept none. */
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
  /** As the inventory has it at this moment. */
  product: CountedRecord;
  inventoryItems: readonly InventoryProduct[];
  physicalStock: number;
  note?: string;
  now?: string;
}

/** Counting something again replaces what was counted before. */
export function recordVerificationCount({
  draft,
  product,
  inventoryItems,
  physicalStock: counted,
  note = "",
  // Of two counts the later one is right, whichever device's clock is slow.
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

/** Says more about what was counted, and leaves the count as it was. */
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
