import { ownerDoc } from "../../core/backend/accountPaths";
import { stockClient } from "../../core/backend/backendClients";
import type { SoldBuyerOrder } from "../../core/backend/inventoryMutation";
import { withTimeout } from "../../core/runtime/timeLimits";
import type { InventoryPlanEntry } from "../../goods/stock/inventoryPlan";
import {
  createInventoryTransactionClient,
  type InventoryTransactionClient,
} from "../../inventory/stock/inventoryTransactionClient";
import type { SaleItem } from "../../sales/records/saleItems";
import type { SaleInCommit } from "../sale/saleInCommit";
import type { CloudChangeShell } from "./cloudChangeShell";
import { prepareSaleInventoryPlan } from "./commitInventoryPlan";
import { getCatalogCampaignId } from "./loadedCatalogOrder";
import { restaurantRefusals, shopRefusals } from "./stockRefusals";

/** Whatever is charged or changed, with the shop around it. */
export interface CloudChange {
  shell: CloudChangeShell;
}

/** What the cloud's copies of the products are asked for. */
const READ_LIMIT_MS = 12_000;

interface MovedItems {
  itemsToSell: readonly SaleItem[];
  itemsToRestore: readonly SaleItem[];
}

/** What the operation does to the cloud's own stock. Rejects, and says why, where there isn't enough. */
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
  /** What is done, such as "pos-sale-create". */
  source: string;
  /** Sent again under the same key, the operation counts once. */
  idempotencyKey: string;
  /** What it sells was ordered by a buyer. */
  buyerOrder?: SoldBuyerOrder;
  /** Campaigns don't concern it. */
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
