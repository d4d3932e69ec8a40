import { backendAuth } from "../../core/backend/backendAuth";
import { resolveStoreMediaOwner } from "../../core/backend/storeOwnership";
import { isValidDocumentId } from "../../core/rules/cloudValues";
import { hasInlineProductImage } from "../../core/rules/inlineImages";
import { firstText } from "../../core/rules/text";
import { withTimeout } from "../../core/runtime/timeLimits";
import { listPhotos } from "../../goods/model/productPhotos";
import type { InventoryMediaRef, InventoryProduct } from "../../goods/model/productRecord";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { type OutboxHandler, refuse } from "../../local-first/sync/outboxHandlerTable";
import type { SyncSession } from "../../local-first/sync/syncSession";
import { cacheProductDataUrlImages } from "../media/mediaCache";
import type { PhotoPlace } from "../media/mediaFiles";
import { uploadInventoryDataImage } from "../media/uploadPhoto";
import { uploadInventoryProductMedia } from "../media/uploadProductMedia";
import { takeOverCloudProduct, updateCloudProduct } from "./cloudProduct";
import { mergeUploadedProductMedia } from "./productMedia";

/** Adds photos to a product that is already in the cloud. */
export const syncInventoryMedia: OutboxHandler = async (operation, session) => {
  const product = readOwnProduct(operation);
  const productId = firstText(product?.id, operation.entityId);
  if (!product) return refuse("inventory-media-sync-payload-invalid", { productId });
  const uploaded = await uploadPhotosOfChange(session, operation, product);
  const { updatedAt = operation.createdAtLocal } = product;
  const synced = await updateCloudProduct(session, operation, productId, (current) =>
    mergeUploadedProductMedia(current, uploaded, updatedAt),
  );
  if (!synced) return refuse("inventory-media-product-removed", { productId });
  await takeOverCloudProduct(session, operation, synced);
  forgetUploads(operation);
  session.noteCloudChange(["inventory"], "outbox-inventory-media");
  return { summary: { productId, uploadedMedia: uploaded.inventoryMediaStorage?.refs?.length ?? 0 } };
};

/** Returns undefined if the change has no product, or one of another store. */
export function readOwnProduct({ payload, entityId, storeId }: OutboxOperation): InventoryProduct | undefined {
  const product = payload.product as InventoryProduct | undefined;
  const id = firstText(product?.id, entityId);
  const isOwn = isValidDocumentId(id) && firstText(product?.storeId, storeId) === storeId;
  return product && isOwn ? { ...product, id, storeId } : undefined;
}

/**
 * Uploads that are running or finished, by their turn within each change. On a slow line they take longer than a change
 * may take, and the next attempt continues with the missing ones.
 */
const uploads = new Map<string, Map<number, Promise<InventoryMediaRef>>>();

/** Long enough for the copies of the first photo. Those of the others are made while the change goes on. */
const COPIES_LIMIT_MS = 2_000;

export async function uploadPhotosOfChange(
  session: SyncSession,
  { clientMutationId }: OutboxOperation,
  product: InventoryProduct,
): Promise<InventoryProduct> {
  // If photos only changed places, their files still have to be noted in the new order.
  if (!hasInlineProductImage(product) && !product.inventoryMediaStorage) return product;
  const begun = uploads.get(clientMutationId) ?? new Map<number, Promise<InventoryMediaRef>>();
  uploads.set(clientMutationId, begun);
  let nextTurn = 0;
  const uploadOnce = (dataUrl: string, place: PhotoPlace) => {
    // Uploads are identified by their turn and not by their place, since add-ons without an id can share a place.
    const turn = nextTurn++;
    const upload = begun.get(turn) ?? uploadInventoryDataImage(dataUrl, place, getMediaOwner(session));
    begun.set(turn, upload);
    upload.catch(() => begun.delete(turn));
    return upload;
  };
  const uploaded = await uploadInventoryProductMedia(product, uploadOnce);
  // The copies are made before the lists get the new addresses. So the lists keep showing the photo, even if the
  // network is gone by then.
  await withTimeout(cacheProductDataUrlImages(uploaded, listPhotos(product)), COPIES_LIMIT_MS).catch(() => {});
  return uploaded;
}

/** Called once the cloud has the product with its photos. */
export function forgetUploads({ clientMutationId }: OutboxOperation): void {
  uploads.delete(clientMutationId);
}

function getMediaOwner({ storeId, ownerUid, profileId, isInvitedDevice }: SyncSession) {
  const anonymousUid = backendAuth.currentUser?.uid ?? "";
  const invited = isInvitedDevice ? { ownerUid, storeId, profileId, anonymousUid } : null;
  return resolveStoreMediaOwner(storeId, anonymousUid, invited);
}
