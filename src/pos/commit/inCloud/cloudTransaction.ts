import { ownerDoc } from "../../../core/backend/accountPaths";
import { stockClient } from "../../../core/backend/backendClients";
import type { SoldBuyerOrder } from "../../../core/backend/inventoryMutation";
import { withTimeout } from "../../../core/runtime/timeLimits";
import type { InventoryPlanEntry } from "../../../goods/stock/inventoryPlan";
import {
  createInventoryTransactionClient,
  type InventoryTransactionClient,
} from "../../../inventory/stock/inventoryTransactionClient";
import type { SaleItem } from "../../../sales/records/saleItems";
import type { SaleInCommit } from "../../sale/saleInCommit";
import type { CloudChangeShell } from "../cloudChangeShell";
import { getCatalogCampaignId } from "../loadedCatalogOrder";
import { prepareSaleInventoryPlan } from "./saleInventoryPlan";
import { restaurantRefusals, shopRefusals } from "./stockRefusals";

/** The shop around whatever is charged or changed. */
export interface CloudChange {
  shell: CloudChangeShell;
}

/** The limit for reading the cloud's copies of the products. */
const READ_LIMIT_MS = 12_000;

interface MovedItems {
  itemsToSell: readonly SaleItem[];
  itemsToRestore: readonly SaleItem[];
}

/** Plans the change of the cloud's stock. Rejects with the reason if there isn't enough. */
export function planCloudStock({ shell }: CloudChange, lines: MovedItems): Promise<InventoryPlanEntry[]> {
  const { data, settings, actions } = shell;
  const planning = prepareSaleInventoryPlan(lines, {
    activeInventory: data.activeInventory,
    activeStoreId: settings.activeStoreId,
    isOnline: settings.isOnline,
    refusals: settings.restaurantMode ? restaurantRefusals : shopRefusals,
    onRemoteInventoryProductsMissing: actions.onRemoteInventoryProductsMissing,
    onProductNeededInCloud: actions.onProductNeededInCloud,
  });
  return withTimeout(planning, READ_LIMIT_MS);
}

interface PosOperation {
  /** The name of the operation, such as "pos-sale-create". */
  source: string;
  /** The key under which the operation counts once, however often it is sent. */
  idempotencyKey: string;
  /** The buyer's catalog order that this sells. */
  buyerOrder?: SoldBuyerOrder;
  /** True if campaigns don't concern the operation. */
  isWithoutPromotion?: boolean;
}

export function createPosTransactionClient(
  commit: SaleInCommit,
  { source, idempotencyKey, buyerOrder, isWithoutPromotion }: PosOperation,
): InventoryTransactionClient {
  const { activeStoreId: storeId, shippingOwnerUid: ownerUid, selectedProfile } = commit.shell.settings;
  const campaignId = getCatalogCampaignId(commit);
  return createInventoryTransactionClient({
    client: stockClient,
    ownerUid,
    storeId,
    profileId: selectedProfile?.id ?? "",
    source,
    idempotencyKey,
    ...(buyerOrder && { buyerOrder }),
    ...(!isWithoutPromotion && {
      promotionCampaignId: campaignId,
      promotionChannel: campaignId ? "catalog" : "pos",
      promotionPaymentMethod: commit.sale.paymentMethod,
    }),
  });
}

export const getCloudPlace = ({ shell }: CloudChange, collection: string, id: string) =>
  ownerDoc(shell.settings.shippingOwnerUid, collection, id);
