import type { InventoryProduct, ProductPatch } from "../../goods/model/productRecord";
import type { LocalFirstRecordState } from "../../local-first/outboxTypes";
import { leaveOutCountedEdit, noteStockChanges } from "../counts/stockChanges";

/** A change that has waited on a device, as the cloud takes it into a product. */
export interface TakenChange {
  clientMutationId: string;
  profileId?: string;
  /** By the cloud's clock. */
  happenedAt: string;
}

type MarkedProduct = Pick<InventoryProduct, "localFirst">;

/** Its answer can be lost, and other devices can have changed the product since. */
export function hasTakenChange(
  { localFirst }: MarkedProduct,
  { clientMutationId }: Pick<TakenChange, "clientMutationId">,
): boolean {
  const taken = [localFirst?.clientMutationId, ...(localFirst?.earlierMutationIds ?? [])];
  return taken.includes(clientMutationId);
}

/** What it changes in the product that the cloud has by then, with the notes by which devices know it again. */
export function takeChange(current: InventoryProduct, patch: ProductPatch, change: TakenChange): ProductPatch {
  // A count says itself what it makes of the changes around it.
  const moved = "stockCounts" in patch ? patch : moveStock(current, patch, change);
  return { ...moved, localFirst: noteChange(current, change) };
}

/** What came in before the shelf was counted lay there already. */
function moveStock(current: InventoryProduct, patch: ProductPatch, { happenedAt }: TakenChange): ProductPatch {
  const { change, counted } = leaveOutCountedEdit(current, patch, happenedAt);
  return { ...change, ...counted, ...noteStockChanges(current, { ...current, ...change, ...counted }, happenedAt) };
}

const KEPT_MUTATION_IDS = 10;

export function noteChange(
  { localFirst = {} }: MarkedProduct,
  { clientMutationId, profileId, happenedAt: changedAt }: TakenChange,
): LocalFirstRecordState {
  const { clientMutationId: last, earlierMutationIds = [] } = localFirst;
  const earlier = last && last !== clientMutationId ? [last, ...earlierMutationIds] : earlierMutationIds;
  const change = { clientMutationId, profileId, changedAt };
  return { ...localFirst, ...change, earlierMutationIds: earlier.slice(0, KEPT_MUTATION_IDS) };
}
