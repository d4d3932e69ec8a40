import {
  buildVerificationHistory,
  describeHistoryItem,
  type InventoryVerificationHistory,
  type VerificationHistoryItem,
} from "./countHistory";
import { getCountedCorrection, type InventoryVerificationRow } from "./countRows";
import type { CountingProfile, InventoryVerificationSession, VerificationResolution } from "./countSession";

/** Why a count can't be closed as it was asked. The screen has words for each. */
export const MISSING_JUSTIFICATION = "inventory-verification-note-missing";
export const NO_EDIT_PERMISSION = "inventory-verification-edit-permission";
export const ADJUSTMENT_UNSUPPORTED = "inventory-verification-adjust-unsupported";

/** What somebody decided about an item, and why. */
export interface ChosenResolution {
  resolution: VerificationResolution;
  note: string;
}

/** A counted difference that becomes the stock. */
export interface StockAdjustment {
  row: InventoryVerificationRow;
  note: string;
  sessionId: string;
}

interface ClosingCount {
  session: InventoryVerificationSession;
  rows: readonly InventoryVerificationRow[];
  /** By the items' ids. */
  resolutions: ReadonlyMap<string, ChosenResolution>;
  storeName: string;
  profile: CountingProfile | null;
  canEditInventory: boolean;
  onAdjustStock: StockAdjuster;
}

/** Gives the stock as it was and became; undefined for what was corrected before. */
export type StockAdjuster = (adjustment: StockAdjustment) => Promise<CorrectedUnits | undefined>;

/** Of the stock that the device had by then. */
export interface CorrectedUnits {
  before: number;
  after: number;
  /** How far all counts until then have corrected it. Missing where somebody has counted it again since. */
  correction?: number;
}

/**
 * Corrects the stock where somebody decided so, and says what the count found. Where it fails on the way, it can be run
 * again: what was corrected stays, and isn't corrected twice.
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

/** What matches is kept, also where somebody had decided otherwise before it was counted again. */
function decide({ status, note }: InventoryVerificationRow, chosen: ChosenResolution | undefined): ChosenResolution {
  const resolution = status === "correct" ? "keep" : (chosen?.resolution ?? "pending");
  return { resolution, note: chosen?.note.trim() || note };
}
