import { stockClient } from "../../core/backend/backendClients";
import { withTimeout } from "../../core/runtime/timeLimits";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { buildInventoryPlan, type InventoryPlanEntry } from "../../goods/stock/inventoryPlan";
import type { StockLine } from "../../goods/stock/lineMatching";
import {
  createInventoryTransactionClient,
  type InventoryTransactionClient,
} from "../../inventory/stock/inventoryTransactionClient";
import { writeLocalDb } from "../../local-first/localTransaction";
import type { LocalWork } from "../../local-first/localWork";
import { prepareSaleInventoryPlan } from "../../pos/commit/inCloud/saleInventoryPlan";
import type { StockRefusals } from "../../pos/commit/inCloud/stockRefusals";
import { followCloudStock, toInventoryPlan } from "../../pos/commit/onDevice/deviceStock";
import { writeWithinLimit } from "../../pos/commit/onDevice/localSaleCommit";
import type { OrderFlowShell } from "./orderFlowShell";

const READ_LIMIT_MS = 12_000;

interface MovedLines {
  itemsToSell?: readonly StockLine[];
  /** Given back first: an order may take again what it had. */
  itemsToRestore?: readonly StockLine[];
}

const orderRefusals: StockRefusals = {
  describeMissing: (name) =>
    `${name} ya no existe en el inventario sincronizado. Quorvi actualizo este dispositivo; revisa el pedido antes de guardar.`,
  describeShortage: ({ name, available, requested }) =>
    `${name} no tiene stock suficiente en inventario sincronizado (${available} disponible, ${requested} solicitado).`,
  describeInvalid: (name) =>
    `${name || "Inventario"} no se pudo preparar para guardar: producto/grupo sin permisos, sin storeId de esta tienda o sin cambios validos.`,
};

/**
 * What a step of an order does to the cloud's own stock. Rejects, and says why, where there isn't enough. Without a network
 * it is worked out from what the device knows, and nothing is refused.
 */
export async function prepareOrderInventoryPlan(
  lines: MovedLines,
  { data, settings, actions }: OrderFlowShell,
): Promise<InventoryPlanEntry[]> {
  const { activeInventory } = data;
  const { activeStoreId, isOnline } = settings;
  const { onRemoteInventoryProductsMissing, onProductNeededInCloud } = actions;
  if (!isOnline) return buildInventoryPlan({ ...lines, activeInventory });
  const shop = {
    activeInventory,
    activeStoreId,
    isOnline,
    refusals: orderRefusals,
    onRemoteInventoryProductsMissing,
    onProductNeededInCloud,
  };
  return withTimeout(prepareSaleInventoryPlan(lines, shop), READ_LIMIT_MS);
}

interface OrderOperation {
  /** The name of the step, such as "order-dispatch". */
  source: string;
  /** Sent again under the same key, the operation counts once. */
  idempotencyKey: string;
}

/** Opens one operation for an order's change and the stock that it moves: the cloud keeps both, or neither. */
export function openOrderInventoryTransaction(
  operation: OrderOperation,
  { settings }: Pick<OrderFlowShell, "settings">,
): InventoryTransactionClient {
  const { activeStoreId, shippingOwnerUid, selectedProfile } = settings;
  return createInventoryTransactionClient({
    client: stockClient,
    ownerUid: shippingOwnerUid,
    storeId: activeStoreId,
    profileId: selectedProfile?.id ?? "",
    ...operation,
  });
}

/** The cloud has moved the stock: this device follows, and the others are told. Never fails: the order stands. */
export async function followOrderStock(
  { itemsToSell = [], itemsToRestore = [] }: MovedLines,
  { data, settings, actions }: OrderFlowShell,
  reason: string,
): Promise<void> {
  try {
    const follow: LocalWork<InventoryProduct[]> = (transaction) =>
      followCloudStock(transaction, settings.activeStoreId, { itemsToSell, itemsToRestore }, data.activeInventory);
    const leftRecords = await writeWithinLimit((signal) => writeLocalDb(["inventory"], follow, signal));
    actions.onLocalInventoryPlanApplied(toInventoryPlan(leftRecords));
  } catch (error) {
    console.warn("El stock cambió en la nube, pero no en este dispositivo:", error);
  }
  // The device may have read the cloud's stock in between, and have moved the same units twice.
  void actions.onRefreshRecords("inventory");
  void actions.onRemoteOperationalModulesChanged(["inventory"], reason);
}
