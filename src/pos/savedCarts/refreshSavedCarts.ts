import { ownerCollection } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { getSyncPageSize } from "../../core/backend/collectionSettings";
import { toFields } from "../../core/rules/cloudValues";
import { firstText, toText } from "../../core/rules/text";
import { listQueuedChanges, readOutboxOperations } from "../../local-first/outboxQueue";
import { readStoreCollectionBaseline } from "../../local-first/pagedReads";
import { cacheStoreScopedRecords } from "../../local-first/recordCache";
import { findCartApproval, nameCartApproval } from "../cart/discounts/discountAgreement";
import type { PosSaleStore, PosStores } from "../sale/posSaleState";
import type { PosSettings } from "../sale/posShell";
import { changeDeviceSavedCarts } from "./knownSavedCarts";
import { isSentToCashier, readSharedCart, type SavedCart } from "./savedCart";

let isRefreshing = false;

/** Asks the cloud for the whole store's saved carts. What was charged or deleted elsewhere is gone from here afterwards. */
export async function refreshCloudSavedCarts(stores: PosStores): Promise<void> {
  const { settings, actions } = stores.shell.getState();
  if (isRefreshing) return;
  if (!settings.isOnline) {
    actions.showNotification("Conectate a internet para actualizar pedidos guardados sincronizados.", "error");
    return;
  }
  isRefreshing = true;
  try {
    const cloudSavedCarts = await readSettledCarts(stores.sale, settings);
    const cloudCopies = new Map(cloudSavedCarts.map((cart) => [cart.id, cart]));
    changeDeviceSavedCarts(stores, (carts) => carts.flatMap((cart) => followCloud(cart, cloudCopies.get(cart.id))));
    stores.sale.setState({ cloudSavedCarts, hasReadCloudCarts: true });
    // Devices hear of an approval a little after they can find its cart here.
    if (cloudSavedCarts.some(lacksApproval(stores))) await actions.onRefreshRecords("discount_requests");
    const received = cloudSavedCarts.filter(isSentToCashier).length;
    const counts = received > 0 ? `${cloudSavedCarts.length}, recibidos ${received}` : cloudSavedCarts.length;
    actions.showNotification(`Pedidos actualizados (${counts})`);
    await cacheStoreScopedRecords("carts", settings.activeStoreId, cloudSavedCarts).catch((error) =>
      console.warn("Los pedidos guardados no quedaron en este dispositivo:", error),
    );
  } catch (error) {
    console.warn("Los pedidos guardados no se pudieron leer:", error);
    actions.showNotification("No se pudieron actualizar los pedidos guardados", "error");
  } finally {
    isRefreshing = false;
  }
}

const lacksApproval =
  ({ shell }: PosStores) =>
  ({ id, discountRequestId }: SavedCart) =>
    discountRequestId === nameCartApproval(id) && !findCartApproval(id, shell.getState().data.discountRequests);

/**
 * Takes over the cloud's copy of a cart. Changes made here and not yet sent stay. The cloud may have a cart whose
 * saving it never confirmed.
 */
function followCloud(own: SavedCart, cloudCopy: SavedCart | undefined): SavedCart[] {
  if (!cloudCopy) return own.cloudSynced ? [] : [own];
  const isChangedHere = (own.updatedAt ?? "") > (cloudCopy.updatedAt ?? "");
  return [isChangedHere ? { ...own, syncedAt: firstText(own.syncedAt, cloudCopy.updatedAt) } : cloudCopy];
}

/** A cart that is saved or charged while the cloud answers isn't in the answer as it is now: it is asked again. */
async function readSettledCarts(sale: PosSaleStore, settings: PosSettings): Promise<SavedCart[]> {
  const { deviceSavedCarts, cloudSavedCarts } = sale.getState();
  const carts = await readCloudCarts(settings);
  const now = sale.getState();
  const isSettled = now.deviceSavedCarts === deviceSavedCarts && now.cloudSavedCarts === cloudSavedCarts;
  return isSettled ? carts : readSettledCarts(sale, settings);
}

async function readCloudCarts({ activeStoreId: storeId, shippingOwnerUid }: PosSettings): Promise<SavedCart[]> {
  const collectionRef = ownerCollection(shippingOwnerUid, "saved_carts");
  const pageSize = getSyncPageSize("saved_carts");
  const [{ rows }, soldIds] = await Promise.all([
    awaitCloudWrite(() => readStoreCollectionBaseline({ collectionRef, storeId, pageSize })),
    listUnsentSoldCarts(storeId),
  ]);
  return (rows as SavedCart[])
    .map(readSharedCart)
    .filter(({ id, status, cartItems }) => status !== "deleted" && cartItems?.length && !soldIds.has(id));
}

/** Charged on this device without a network: the cloud still has them, until it hears of their sale. */
async function listUnsentSoldCarts(storeId: string): Promise<Set<string>> {
  const queue = await listQueuedChanges(storeId);
  const sales = queue.filter(({ operationType }) => operationType === "create");
  const operations = await readOutboxOperations(sales.map(({ clientMutationId }) => clientMutationId));
  return new Set(operations.map(({ payload }) => toText(toFields(payload.cleanup).savedCartId)).filter(Boolean));
}
