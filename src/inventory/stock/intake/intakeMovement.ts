import { findComponentItem } from "../../../goods/stock/componentStock";
import type { ComponentStockIntakeUpdate } from "../../../goods/stock/componentStockIntake";
import { describeHandMovements } from "../../movements/handMovements";
import { appendInventoryMovementLog } from "../../movements/movementLog";
import type { StockChange } from "../saveStockChange";

/** The person who takes goods in, and their store. */
export interface IntakeAuthor {
  storeId: string;
  profileId: string;
  profileName: string;
}

interface IntakeKind {
  type: "manual_stock_entry" | "manual_stock_entry_reversal";
  reference: string;
  /** The id of the change. The cloud reports the same change under it. */
  changeId: string | undefined;
}

/**
 * Logs the units for the report of movements. The entries name the lots, so that the report doesn't count the units of
 * a lot a second time.
 */
export function noteIntake(
  { storeId, profileId, profileName }: IntakeAuthor,
  { before, patch }: Pick<StockChange, "before" | "patch">,
  kind: IntakeKind,
): void {
  const said = { ...kind, profileId, profileName, createdAt: new Date().toISOString() };
  const movements = describeHandMovements(before, { ...before, ...patch });
  appendInventoryMovementLog(storeId, ...movements.map((movement) => ({ ...movement, ...said })));
}

/** Logs received components. The product that they make up isn't logged, since it has no units of its own. */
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
