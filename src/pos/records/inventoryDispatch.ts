import { toFields } from "../../core/rules/cloudValues";

/**
 * When an order takes its stock. What is paid at the door stays on the shelf until the parcel leaves; what a buyer's
 * order has reserved is taken already.
 */
export interface InventoryDispatchPolicy {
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

export function createPendingDispatchPolicy({ now = new Date().toISOString() } = {}): InventoryDispatchPolicy {
  return { policyVersion: 1, status: "pending_dispatch", stockApplied: false, createdAt: now, updatedAt: now };
}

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
  return hasInventoryDispatchPolicy(order) && toFields(order.inventoryDispatch).stockApplied !== true;
}

export function isDispatchStockSettled(order: DispatchedOrder): boolean {
  return !isDispatchStockPending(order);
}
