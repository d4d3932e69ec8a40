import { findComponentItem } from "../../../goods/stock/componentStock";
import type { ComponentStockIntakeUpdate } from "../../../goods/stock/componentStockIntake";
import { describeHandMovements } from "../../movements/handMovements";
import { appendInventoryMovementLog } from "../../movements/movementLog";
import type { StockChange } from "../saveStockChange";

/** Who takes goods in, and where. */
export interface IntakeAuthor {
  storeId: string;
  profileId: string;
  profileName: string;
}

interface IntakeKind {
  type: "manual_stock_entry" | "manual_stock_entry_reversal";
  reference: string;
  /** The cloud tells of the same change. */
  changeId: string | undefined;
}

/** For the report of movements, which hears of the lots too: they would tell of the same units once more. */
export function noteIntake(
  { storeId, profileId, profileName }: IntakeAuthor,
  { before, patch }: Pick<StockChange, "before" | "patch">,
  kind: IntakeKind,
): void {
  const said = { ...kind, profileId, profileName, createdAt: new Date().toISOString() };
  const movements = describeHandMovements(before, { ...before, ...patch });
  appendInventoryMovementLog(storeId, ...movements.map((movement) => ({ ...movement, ...said })));
}

/** What is made of components has no units of its own: theirs have come in. */
export function noteReceivedComponents(
  { storeId, profileId, profileName }: IntakeAuthor,
  updates: readonly ComponentStockIntakeUpdate[],
  kind: Omit<IntakeKind, "type">,
): void {
  const createdAt = new Date().toISOString();
  const entries = updates.flatMap(({ groupId, group, componentItemDeltas }) =>
    componentItemDeltas.map(({ componentId, delta }) => ({
      ...kind,
      type: "manual_stock_entry",
      productId: groupId,
      componentId,
      difference: delta,
      productNameSnapshot: findComponentItem(group, componentId)?.name ?? componentId,
      profileId,
      profileName,
      createdAt,
    })),
  );
  appendInventoryMovementLog(storeId, ...entries);
}
