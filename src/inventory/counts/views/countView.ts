import type { CountActions } from "../countActions";
import type { InventoryVerificationRow, InventoryVerificationSummary } from "../countRows";
import type { CountState } from "../countState";
import type { CountTexts } from "../countTexts";

/** What every part of the count's screen gets. */
export interface CountViewProps {
  state: CountState;
  actions: CountActions;
  texts: CountTexts;
  /** All that can be counted. */
  rows: readonly InventoryVerificationRow[];
  summary: InventoryVerificationSummary;
  canEditInventory: boolean;
  isMatrixAdmin: boolean;
}
