import { type CallableClient, type CallableClientSettings, createMethods } from "./callableClient";
import { createDiscreetCaller } from "./discreetCaller";
import type { InventoryMutationRequest } from "./inventoryMutation";

const callableNames = {
  commitInventoryMutation: "inventoryCommitMutation",
  moveImportedUnits: "importMoveUnits",
  cancelPurchase: "supplierPurchaseCancel",
};

interface KnownMethods {
  commitInventoryMutation(mutation: InventoryMutationRequest): Promise<unknown>;
}

/** Sales, orders and whatever else moves stock: the cloud takes the records and their stock together, or neither. */
export function createStockClient(
  settings: CallableClientSettings,
): CallableClient<keyof typeof callableNames, KnownMethods> {
  return createMethods(callableNames, createDiscreetCaller(settings));
}
