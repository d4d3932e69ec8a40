import { asArray } from "../../core/rules/text";
import type { InventoryProduct, ProductPatch } from "../../goods/model/productRecord";
import type { LocalFirstRecordState } from "../../local-first/outboxTypes";
import { type ImportMove, leaveOutCountedEdit, noteStockChanges } from "../counts/stockChanges";

/** A change that has waited on a device, and is now applied to a product in the cloud. */
export interface TakenChange {
  clientMutationId: string;
  profileId?: string;
  /** When the change was made, by the cloud's clock. */
  happenedAt: string;
  importMove?: ImportMove;
}

type MarkedProduct = Pick<InventoryProduct, "localFirst">;

/**
 * Returns whether the product itself names the change among its last ones. Earlier versions recognise by this what the
 * cloud has applied, and note it nowhere else.
 */
export function hasTakenChange(
  { localFirst }: MarkedProduct,
  { clientMutationId }: Pick<TakenChange, "clientMutationId">,
): boolean {
  const taken = [localFirst?.clientMutationId, ...asArray(localFirst?.earlierMutationIds)];
  return taken.includes(clientMutationId);
}

/** Returns what the change writes to the cloud's current product, with the marks by which devices recognise it. */
export function takeChange(current: InventoryProduct, patch: ProductPatch, change: TakenChange): ProductPatch {
  // The patch of a count already takes the changes around it into account.
  const moved = "stockCounts" in patch ? patch : moveStock(current, patch, change);
  return { ...moved, localFirst: noteChange(current, change) };
}

/** Leaves out units that came in before the shelf was counted, since they were already on it. */
function moveStock(current: InventoryProduct, patch: ProductPatch, { happenedAt, importMove }: TakenChange) {
  const { change, counted } = leaveOutCountedEdit(current, patch, happenedAt, importMove);
  // Goods that no count had found don't move when they are taken back.
  const before = importMove === "reversal" ? { ...current, ...counted } : current;
  return { ...change, ...counted, ...noteStockChanges(before, { ...current, ...change, ...counted }, happenedAt) };
}

const KEPT_MUTATION_IDS = 10;

export function noteChange(
  { localFirst }: MarkedProduct,
  { clientMutationId, profileId, happenedAt: changedAt }: TakenChange,
): LocalFirstRecordState {
  const { clientMutationId: last, earlierMutationIds } = localFirst ?? {};
  const known = asArray(earlierMutationIds);
  const earlier = last && last !== clientMutationId ? [last, ...known] : known;
  const change = { clientMutationId, profileId, changedAt };
  return { ...localFirst, ...change, earlierMutationIds: earlier.slice(0, KEPT_MUTATION_IDS) };
}
