import { cutText, firstText, toText } from "../../core/rules/text";
import { toTimestampMs } from "../../core/rules/timestamps";
import { roundStock } from "../../goods/stock/availableStock";
import type { ComponentSource } from "./countedItems";
import { type InventoryVerificationRow, type InventoryVerificationSummary, summarizeVerification } from "./countRows";
import {
  type CountingProfile,
  getCountingName,
  type InventoryVerificationSession,
  type VerificationResolution,
} from "./countSession";

/** The result of a closed count for one item. */
export interface VerificationHistoryItem extends ComponentSource {
  productId: string;
  productNameSnapshot: string;
  skuOrBarcode: string;
  itemType: string;
  productKind: string;
  virtualStock: number;
  physicalStock: number;
  difference: number;
  status: string;
  resolution: string;
  note: string;
  /**
   * The stock before and after a correction. It can differ from `virtualStock`, since the shop went on selling until
   * the count was closed.
   */
  stockBefore?: number;
  stockAfter?: number;
  /** The sum that all counts up to this one have corrected. Another device may have counted the same shelf. */
  correction?: number;
  countedAt?: string;
}

type HistorySummary = Pick<InventoryVerificationSummary, "netDifference" | "shortageCount" | "surplusCount">;

/** A closed count. The cloud's copy lacks some of the fields that the device's has. */
export interface InventoryVerificationHistory
  extends Omit<InventoryVerificationSummary, "verifiedProducts" | "shortageCount" | "surplusCount">,
    Partial<Pick<InventoryVerificationSummary, "verifiedProducts" | "shortageCount" | "surplusCount">> {
  id: string;
  schemaVersion: 1;
  storeId: string;
  storeName?: string;
  startedAt: string;
  completedAt: string;
  /** The time of the count in older records. */
  createdAt?: string;
  createdByUid: string;
  createdByProfileId: string;
  createdByProfileName: string;
  componentCount: number;
  derivedProductCount: number;
  items: VerificationHistoryItem[];
  summary: HistorySummary;
  itemCountOriginal?: number;
  itemsTruncated?: boolean;
  /** When it was saved in the cloud. Missing before that. */
  cloudSavedAt?: string;
}

/** How many closed counts are kept, on the device and in the cloud. */
export const KEPT_HISTORIES = 12;

interface ClosedCount {
  session: InventoryVerificationSession;
  /** All items that could be counted. */
  rows: readonly InventoryVerificationRow[];
  items: VerificationHistoryItem[];
  storeName: string;
  profile: CountingProfile | null;
  completedAt: string;
}

export function buildVerificationHistory(closed: ClosedCount): InventoryVerificationHistory {
  const { session, rows, items, storeName, profile, completedAt } = closed;
  const summary = summarizeVerification(rows);
  const { netDifference, shortageCount, surplusCount } = summary;
  const countKind = (kind: string) => rows.filter(({ productKind }) => productKind === kind).length;
  return {
    id: `${session.sessionId}-${Date.parse(completedAt)}`,
    schemaVersion: 1,
    storeId: session.storeId,
    storeName,
    startedAt: session.startedAt,
    completedAt,
    createdByUid: "",
    createdByProfileId: firstText(profile?.id, session.startedByProfileId),
    createdByProfileName: getCountingName(profile) || session.startedByProfileName,
    ...summary,
    componentCount: countKind("component"),
    derivedProductCount: countKind("derived_product"),
    items,
    summary: { netDifference, shortageCount, surplusCount },
  };
}

export function describeHistoryItem(
  row: InventoryVerificationRow,
  resolution: VerificationResolution,
  note: string,
): VerificationHistoryItem {
  const { productId, productName, codes, itemType, productKind, virtualStock, physicalStock, difference, status } = row;
  const { sourceGroupId, sourceGroupName, sourceComponentId, sourceComponentName } = row;
  return {
    productId,
    productNameSnapshot: productName,
    skuOrBarcode: codes[0] ?? "",
    itemType,
    productKind,
    sourceGroupId,
    sourceGroupName,
    sourceComponentId,
    sourceComponentName,
    virtualStock,
    physicalStock: Number(physicalStock),
    difference,
    status,
    resolution,
    note,
  };
}

/** Returns the newest counts, sorted with the newest first. */
export function trimVerificationHistories(
  histories: readonly InventoryVerificationHistory[],
): InventoryVerificationHistory[] {
  const getTime = ({ completedAt, createdAt }: InventoryVerificationHistory) =>
    toTimestampMs(completedAt || createdAt) ?? 0;
  return histories
    .filter((history) => history?.id)
    .sort((a, b) => getTime(b) - getTime(a))
    .slice(0, KEPT_HISTORIES);
}

/** Joins both lists. If both have a count, the cloud's copy is taken. */
export function mergeVerificationHistories(
  held: readonly InventoryVerificationHistory[],
  fromCloud: readonly InventoryVerificationHistory[],
): InventoryVerificationHistory[] {
  const cloudIds = new Set(fromCloud.map(({ id }) => id));
  return trimVerificationHistories([...fromCloud, ...held.filter(({ id }) => !cloudIds.has(id))]);
}

/** Maps each item to the time of its last closed count. */
export function mapLastVerifications(histories: readonly InventoryVerificationHistory[]): Map<string, string> {
  const oldestFirst = histories.toReversed();
  return new Map(
    oldestFirst.flatMap(({ items, completedAt, createdAt }) =>
      items.map(({ productId }) => [productId, completedAt || createdAt || ""] as const),
    ),
  );
}

type HistoryOutcome = "partial" | "adjusted" | "inconsistent" | "clean";

export function getHistoryOutcome({ items, discrepancyCount }: InventoryVerificationHistory): HistoryOutcome {
  const has = (resolution: VerificationResolution) => items.some((item) => item.resolution === resolution);
  if (has("pending")) return "partial";
  if (has("adjust")) return "adjusted";
  return discrepancyCount > 0 ? "inconsistent" : "clean";
}

const MOST_CLOUD_ITEMS = 900;
/** A document in the cloud can hold a million bytes. */
const MOST_CLOUD_CHARACTERS = 850_000;
const ITEMS_DROPPED_AT_ONCE = 25;

/** Builds the cloud's copy. Of a large count it has only the first items, and their original number. */
export function buildCloudHistory(
  history: InventoryVerificationHistory,
  sender: { uid: string; storeId: string },
  now = new Date().toISOString(),
): InventoryVerificationHistory {
  const { storeName, verifiedProducts, shortageCount, surplusCount, ...kept } = history;
  const record: InventoryVerificationHistory = {
    ...kept,
    id: cut(history.id, 140),
    storeId: sender.storeId,
    createdByUid: sender.uid,
    createdByProfileId: cut(history.createdByProfileId, 120),
    createdByProfileName: cut(history.createdByProfileName, 120),
    items: history.items
      .slice(0, MOST_CLOUD_ITEMS)
      .filter(({ productId }) => productId)
      .map(boundItem),
    itemCountOriginal: history.items.length,
    itemsTruncated: history.items.length > MOST_CLOUD_ITEMS,
    cloudSavedAt: now,
  };
  while (record.items.length > 0 && JSON.stringify(record).length > MOST_CLOUD_CHARACTERS) {
    record.items = record.items.slice(0, -ITEMS_DROPPED_AT_ONCE);
    record.itemsTruncated = true;
  }
  return record;
}

const cut = (text: unknown, length: number) => cutText(toText(text).trim(), length);

const TEXT_LENGTHS = {
  productId: 140,
  productNameSnapshot: 160,
  skuOrBarcode: 80,
  itemType: 40,
  productKind: 40,
  sourceGroupId: 140,
  sourceGroupName: 160,
  sourceComponentId: 140,
  sourceComponentName: 160,
  status: 30,
  resolution: 30,
  note: 300,
} satisfies Partial<Record<keyof VerificationHistoryItem, number>>;

function boundItem(item: VerificationHistoryItem): VerificationHistoryItem {
  const texts = Object.entries(TEXT_LENGTHS).map(([name, length]) => [
    name,
    cut(item[name as keyof typeof TEXT_LENGTHS], length),
  ]);
  return { ...item, ...Object.fromEntries(texts), difference: roundStock(item.difference) };
}
