import type { ListCompleteness } from "../../../ui/EmptyList";
import type { CountActions } from "../countActions";
import type { InventoryVerificationRow, InventoryVerificationSummary } from "../countRows";
import type { CountState } from "../countState";
import type { CountTexts } from "../countTexts";

/** The props that every view of the count's screen gets. */
export interface CountViewProps {
  state: CountState;
  actions: CountActions;
  texts: CountTexts;
  /** All items that can be counted. */
  rows: readonly InventoryVerificationRow[];
  productsOnDevice: ListCompleteness;
  summary: InventoryVerificationSummary;
  canEditInventory: boolean;
  isMatrixAdmin: boolean;
}
