import { type Fields, parseNonNegative, toFields } from "../../core/rules/cloudValues";
import type { TeamProfile } from "../../core/rules/profiles";
import { asArray } from "../../core/rules/text";
import { roundStock } from "../../goods/stock/availableStock";
import type { InventoryPlanEntry } from "../../goods/stock/inventoryPlan";

/**
 * Whether an order has taken its stock. What is paid at the door has, since it was charged or its buyer ordered it. Older
 * versions left it on the shelf until the parcel left.
 */
interface InventoryDispatchPolicy {
  policyVersion: 1;
  status: "pending_dispatch" | "dispatched";
  stockApplied: boolean;
  source?: string;
  dispatchedAt?: string;
  createdAt: string;
  updatedAt: string;
}

interface DispatchedOrder {
  inventoryDispatch?: unknown;
}

/** The source of an order whose stock was taken when a till charged it. */
export const TAKEN_BY_SALE = "sale";

export function createDispatchedPolicy({
  now = new Date().toISOString(),
  source = "catalog_reservation",
} = {}): InventoryDispatchPolicy {
  return {
    policyVersion: 1,
    status: "dispatched",
    stockApplied: true,
    source,
    dispatchedAt: now,
    createdAt: now,
    updatedAt: now,
  };
}

/** Older orders have none: their stock was taken when they were made. */
export function hasInventoryDispatchPolicy({ inventoryDispatch }: DispatchedOrder): boolean {
  return Number(toFields(inventoryDispatch).policyVersion) === 1;
}

export function isDispatchStockPending(order: DispatchedOrder): boolean {
  return hasInventoryDispatchPolicy(order) && !isDispatchStockApplied(order);
}

/** Whether the order's stock has left the shelf, by a dispatch or by a buyer's reservation. */
export function isDispatchStockApplied({ inventoryDispatch }: DispatchedOrder): boolean {
  return toFields(inventoryDispatch).stockApplied === true;
}

export function isDispatchStockSettled(order: DispatchedOrder): boolean {
  return !isDispatchStockPending(order);
}

interface AppliedDispatch {
  now: string;
  selectedProfile: Pick<TeamProfile, "id" | "name"> | null;
  /** The stock that the dispatch took. */
  inventoryPlan: readonly InventoryPlanEntry[];
}

/** The parcel has left with its stock. What took its stock when it was made only says so from now on. */
export function applyDispatchPolicy(
  order: DispatchedOrder,
  { now, selectedProfile, inventoryPlan }: AppliedDispatch,
): Fields {
  const hasPolicy = hasInventoryDispatchPolicy(order);
  return {
    ...toFields(order.inventoryDispatch),
    policyVersion: 1,
    status: hasPolicy ? "applied" : "applied_legacy",
    stockApplied: true,
    source: hasPolicy ? "dispatch" : "legacy_order_creation",
    appliedAt: now,
    updatedAt: now,
    appliedByProfileId: selectedProfile?.id ?? "",
    appliedByProfileName: selectedProfile?.name ?? "",
    inventoryPlan: hasPolicy ? inventoryPlan : [],
  };
}

/**
 * An order that is changed on its way holds other units than its dispatch took: those are noted from then on. Undefined
 * where no dispatch has noted any.
 */
export function correctDispatchPolicy(
  { inventoryDispatch }: DispatchedOrder,
  { now, inventoryPlan }: Pick<AppliedDispatch, "now" | "inventoryPlan">,
): Fields | undefined {
  const dispatch = toFields(inventoryDispatch);
  if (dispatch.stockApplied !== true || dispatch.source !== "dispatch") return undefined;
  const moves = [...(asArray(dispatch.inventoryPlan) as InventoryPlanEntry[]), ...inventoryPlan];
  const held = new Map<string, InventoryPlanEntry>();
  for (const { productId, before, after } of moves) {
    const known = held.get(productId);
    const taken = countTaken({ before, after }) + (known ? countTaken(known) : 0);
    const left = parseNonNegative(after.stock);
    held.set(productId, { productId, before: { stock: roundStock(left + taken) }, after: { stock: left } });
  }
  return { ...dispatch, updatedAt: now, inventoryPlan: [...held.values()].filter((entry) => countTaken(entry) !== 0) };
}

const countTaken = ({ before, after }: Pick<InventoryPlanEntry, "before" | "after">) =>
  roundStock(parseNonNegative(before.stock) - parseNonNegative(after.stock));
