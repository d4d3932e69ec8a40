import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { buildMediaFileName, loadFileService, slugifyMediaSegment } from "../../core/backend/storeMedia";
import type { StoreMediaOwnerContext } from "../../core/backend/storeOwnership";
import { readBase64AsBlob } from "../../core/native/fileContents";
import type { InventoryMediaRef } from "../model/productRecord";
import { drawThumbnail } from "./thumbnail";

/** Whose photo it is, and its place among the others. */
export interface PhotoPlace {
  productId: string;
  scope: "product" | "variant" | "addon" | "component";
  /** "main" for the product itself, else what names the variant, add-on or component. */
  ownerId: string;
  index: number;
}

const UPLOAD_LIMIT_MS = 120_000;

/** Sends a photo that lies in a product as text, and a small copy for lists. Each gets an address that it keeps for good. */
export async function uploadInventoryDataImage(
  dataUrl: string,
  place: PhotoPlace,
  owner: StoreMediaOwnerContext,
): Promise<InventoryMediaRef> {
  const photo = readPhoto(dataUrl);
  const file = await uploadFile(photo, "img", place, owner);
  // Without one, lists show the photo itself.
  const thumbnail = await drawThumbnail(photo)
    .then(async (drawn) => ({ ...drawn, ...(await uploadFile(drawn.picture, "thumb", place, owner)) }))
    .catch(() => null);
  const { scope, ownerId, index } = place;
  return {
    ...file,
    thumbPath: thumbnail?.path ?? "",
    thumbUrl: thumbnail?.url ?? "",
    thumbContentType: thumbnail?.contentType ?? "",
    thumbSize: thumbnail?.size ?? 0,
    thumbWidth: thumbnail?.width ?? 0,
    thumbHeight: thumbnail?.height ?? 0,
    scope,
    ownerId,
    index,
  };
}

function readPhoto(dataUrl: string): Blob {
  const type = /^\s*data:([^;,]+)/.exec(dataUrl)?.[1]?.toLowerCase().replace("image/jpg", "image/jpeg") ?? "";
  const photo = readBase64AsBlob(dataUrl, type);
  if (!photo) throw new Error("inventory-media-empty-image");
  return photo;
}

type StoredFile = Pick<InventoryMediaRef, "path" | "url" | "contentType" | "size">;

async function uploadFile(
  file: Blob,
  prefix: "img" | "thumb",
  { productId, scope, ownerId, index }: PhotoPlace,
  { accountOwnerUid, profileInviteSessionId, storeId }: StoreMediaOwnerContext,
): Promise<StoredFile> {
  const { size, type: contentType } = file;
  const names = {
    storeId: slugifyMediaSegment(storeId, "store"),
    productId: slugifyMediaSegment(productId, "product"),
  };
  const fileName = buildMediaFileName(prefix, index, contentType);
  const path = ["inventoryMedia", names.storeId, "products", names.productId, scope, ownerId, fileName].join("/");
  const [{ firebaseStorage }, { getDownloadURL, ref, uploadBytes }] = await loadFileService();
  const reference = ref(firebaseStorage, path);
  const url = await awaitCloudWrite(async () => {
    await uploadBytes(reference, file, {
      contentType,
      cacheControl: "public, max-age=31536000, immutable",
      customMetadata: {
        ...names,
        scope,
        ownerId,
        uploadedBy: "quorvi-inventory",
        mediaVersion: "1",
        mediaRole: prefix === "img" ? "original" : "thumbnail",
        ...(profileInviteSessionId && { ownerUid: accountOwnerUid, profileInviteSessionId }),
      },
    });
    return getDownloadURL(reference);
  }, UPLOAD_LIMIT_MS);
  return { path, url, contentType, size };
}
