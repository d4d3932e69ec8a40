import {
  buildVerificationHistory,
  describeHistoryItem,
  type InventoryVerificationHistory,
  type VerificationHistoryItem,
} from "./countHistory";
import { getCountedCorrection, type InventoryVerificationRow } from "./countRows";
import type { CountingProfile, InventoryVerificationSession, VerificationResolution } from "./countSession";

/** The reasons why a count can't be closed. The screen has a message for each. */
export const MISSING_JUSTIFICATION = "inventory-verification-note-missing";
export const NO_EDIT_PERMISSION = "inventory-verification-edit-permission";
export const ADJUSTMENT_UNSUPPORTED = "inventory-verification-adjust-unsupported";

/** What somebody decided about an item, and why. */
export interface ChosenResolution {
  resolution: VerificationResolution;
  note: string;
}

/** A counted difference by which the stock is corrected. */
export interface StockAdjustment {
  row: InventoryVerificationRow;
  note: string;
  sessionId: string;
}

interface ClosingCount {
  session: InventoryVerificationSession;
  rows: readonly InventoryVerificationRow[];
  /** The decisions by the ids of the items. */
  resolutions: ReadonlyMap<string, ChosenResolution>;
  storeName: string;
  profile: CountingProfile | null;
  canEditInventory: boolean;
  onAdjustStock: StockAdjuster;
}

/** Returns the stock before and after the correction. Undefined if it had already been corrected. */
export type StockAdjuster = (adjustment: StockAdjustment) => Promise<CorrectedUnits | undefined>;

/** How a correction changed the stock that the device knew at that moment. */
export interface CorrectedUnits {
  before: number;
  after: number;
  /** The sum that all counts up to this one have corrected. Missing if somebody has counted the stock again since. */
  correction?: number;
}

/**
 * Corrects the stock of the items for which somebody chose that, and returns the closed count. If it fails halfway, it
 * can be run again: finished corrections aren't repeated.
 */
export async function closeVerification(closing: ClosingCount): Promise<InventoryVerificationHistory> {
  const { session, rows, resolutions, storeName, profile, canEditInventory, onAdjustStock } = closing;
  const decisions = rows
    .filter(({ physicalStock }) => physicalStock !== "")
    .map((row) => ({ row, ...decide(row, resolutions.get(row.productId)) }));
  const lacksNote = decisions.some(
    ({ row, resolution, note }) => row.status === "discrepancy" && resolution !== "pending" && !note,
  );
  if (lacksNote) throw new Error(MISSING_JUSTIFICATION);

  const items: VerificationHistoryItem[] = [];
  for (const { row, resolution, note } of decisions) {
    let units: CorrectedUnits | undefined;
    if (resolution === "adjust") {
      if (!canEditInventory) throw new Error(NO_EDIT_PERMISSION);
      if (!row.directAdjustmentAllowed) throw new Error(ADJUSTMENT_UNSUPPORTED);
      units = await onAdjustStock({ row, note, sessionId: session.sessionId });
    }
    const correction = units ? units.correction : getCountedCorrection(row);
    const counted = resolution === "adjust" && { correction, countedAt: row.countedAt };
    const corrected = units && { stockBefore: units.before, stockAfter: units.after };
    items.push({ ...describeHistoryItem(row, resolution, note), ...counted, ...corrected });
  }
  const completedAt = new Date().toISOString();
  return buildVerificationHistory({ session, rows, items, storeName, profile, completedAt });
}

/** Keeps the stock of an item that matches, even if somebody chose otherwise before counting it again. */
function decide({ status, note }: InventoryVerificationRow, chosen: ChosenResolution | undefined): ChosenResolution {
  const resolution = status === "correct" ? "keep" : (chosen?.resolution ?? "pending");
  return { resolution, note: chosen?.note.trim() || note };
}
