import { createRecordSearch } from "../../core/rules/recordSearch";
import { roundStock } from "../../goods/stock/availableStock";
import { type CountedItem, type CountedRecord, getVerificationItemType, listItemCodes } from "./countedItems";
import type { InventoryVerificationSession, StatusFilter, VerificationStatus } from "./countSession";

/** One item as the count's screen shows it. */
export interface InventoryVerificationRow extends CountedItem {
  /** The counted units. Empty until the item is counted. */
  physicalStock: number | "";
  difference: number;
  status: VerificationStatus;
  note: string;
  /** When the item was counted. Empty until then. */
  countedAt: string;
  /** The stock at the time of the count, without the corrections of earlier counts. */
  uncorrectedStock: number;
  lastVerificationAt: string;
}

export interface InventoryVerificationSummary {
  totalProducts: number;
  countedProducts: number;
  verifiedProducts: number;
  correctCount: number;
  discrepancyCount: number;
  pendingCount: number;
  netDifference: number;
  shortageCount: number;
  surplusCount: number;
}

/** Joins the items with their counts. A counted item keeps the stock of that moment, whatever has been sold since. */
export function buildVerificationRows(
  items: readonly CountedItem[],
  draft: Pick<InventoryVerificationSession, "items">,
  lastVerifications: ReadonlyMap<string, string>,
): InventoryVerificationRow[] {
  return items.map((item) => {
    const counted = draft.items[item.productId];
    return {
      ...item,
      virtualStock: counted?.virtualStock ?? item.virtualStock,
      physicalStock: counted?.physicalStock ?? "",
      difference: counted?.difference ?? 0,
      status: counted?.status ?? "pending",
      note: counted?.note ?? "",
      countedAt: counted?.countedAt ?? "",
      uncorrectedStock: counted?.uncorrectedStock ?? item.virtualStock,
      lastVerificationAt: lastVerifications.get(item.productId) ?? "",
    };
  });
}

/** Returns how far all counts together, this one included, have to correct the stock. */
export const getCountedCorrection = ({ physicalStock, uncorrectedStock }: InventoryVerificationRow): number =>
  roundStock(Number(physicalStock) - uncorrectedStock);

/** These fields form a single text, since people type a word of the name and one of the category. */
const searchRecords = createRecordSearch<CountedRecord>((record) => [
  [
    record.name,
    record.categoryName,
    record.category,
    ...[record.sku, record.code, record.barcode],
    getVerificationItemType(record),
    record.sourceGroupName,
    record.sourceComponentName,
    ...listItemCodes(record),
  ],
]);

export function filterVerificationRows(
  rows: readonly InventoryVerificationRow[],
  searchTerm: string,
  status: StatusFilter = "all",
): readonly InventoryVerificationRow[] {
  const wanted = status === "all" ? rows : rows.filter((row) => row.status === status);
  if (!searchTerm.trim()) return wanted;
  const found = new Set(
    searchRecords(
      wanted.map(({ product }) => product),
      searchTerm,
    ),
  );
  return wanted.filter(({ product }) => found.has(product));
}

export function summarizeVerification(rows: readonly InventoryVerificationRow[]): InventoryVerificationSummary {
  const differences = rows.filter(({ status }) => status === "discrepancy").map(({ difference }) => difference);
  const correctCount = rows.filter(({ status }) => status === "correct").length;
  const countedProducts = correctCount + differences.length;
  return {
    totalProducts: rows.length,
    countedProducts,
    verifiedProducts: countedProducts,
    correctCount,
    discrepancyCount: differences.length,
    pendingCount: rows.length - countedProducts,
    netDifference: roundStock(differences.reduce((sum, difference) => sum + difference, 0)),
    shortageCount: differences.filter((difference) => difference < 0).length,
    surplusCount: differences.filter((difference) => difference > 0).length,
  };
}
