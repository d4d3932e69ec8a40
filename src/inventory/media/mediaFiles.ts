import { buildMediaFileName, loadFileService, slugifyMediaSegment } from "../../core/backend/storeMedia";
import type { StoreMediaOwnerContext } from "../../core/backend/storeOwnership";
import { toFields } from "../../core/rules/cloudValues";
import { toLowerText, toText } from "../../core/rules/text";

/**
 * This file decides where products' photos are stored in the cloud and how heavy they may be, and uploads them over a
 * bad line.
 */
export const PRODUCT_IMAGE_MAX_BYTES = 5 * 1_048_576;
export const COMPONENT_IMAGE_MAX_BYTES = 300 * 1_024;
export const THUMBNAIL_TARGET_BYTES = 470 * 1_024;

/** The owner of a photo, and the photo's position among the owner's others. */
export interface PhotoPlace {
  productId: string;
  scope: "product" | "variant" | "addon" | "component";
  /** "main" for the product itself, otherwise the id or name of the variant, add-on or component. */
  ownerId: string;
  index: number;
}

interface MediaFile extends Omit<PhotoPlace, "index"> {
  storeId: string;
  fileName: string;
}

const MAX_FILE_NAME_LENGTH = 120;

export function buildInventoryMediaPath({ storeId, productId, scope, ownerId, fileName }: MediaFile): string {
  const file = fileName.replace(/[^\w.-]+/g, "-").slice(0, MAX_FILE_NAME_LENGTH);
  if (!file) throw new Error("inventory-media-file-name-required");
  const [store, product, owner] = [
    slugifyMediaSegment(storeId, "store"),
    slugifyMediaSegment(productId, "product"),
    slugifyMediaSegment(ownerId, "main"),
  ];
  return ["inventoryMedia", store, "products", product, scope, owner, file].join("/");
}

/** Uploads a photo or its small copy, and returns the permanent address. */
export async function storeMediaFile(
  file: Blob,
  prefix: "img" | "thumb",
  { index, ...place }: PhotoPlace,
  { accountOwnerUid, profileInviteSessionId, storeId }: StoreMediaOwnerContext,
) {
  const { type: contentType, size } = file;
  const fileName = buildMediaFileName(prefix, index, contentType);
  const path = buildInventoryMediaPath({ ...place, storeId, fileName });
  const [{ firebaseStorage }, { getDownloadURL, ref, uploadBytes }] = await loadFileService();
  const reference = ref(firebaseStorage, path);
  const metadata = {
    contentType,
    cacheControl: "public, max-age=31536000, immutable",
    customMetadata: {
      storeId: slugifyMediaSegment(storeId, "store"),
      productId: slugifyMediaSegment(place.productId, "product"),
      scope: place.scope,
      ownerId: slugifyMediaSegment(place.ownerId, "main"),
      uploadedBy: "quorvi-inventory",
      mediaVersion: "1",
      mediaRole: prefix === "img" ? "original" : "thumbnail",
      // The cloud doesn't remember who sent a file. It knows the owner by this field.
      ownerUid: accountOwnerUid,
      ...(profileInviteSessionId && { profileInviteSessionId }),
    },
  };
  const url = await uploadOrReuseStorageObject({
    upload: () => uploadBytes(reference, file, metadata),
    findAddress: () => getDownloadURL(reference),
  });
  return { path, url, contentType, size };
}

interface StorageObject {
  upload: () => Promise<unknown>;
  findAddress: () => Promise<string>;
}

/** An attempt whose answer was lost may have stored the file. So the file is looked for before the next attempt. */
export async function uploadOrReuseStorageObject({ upload, findAddress }: StorageObject): Promise<string> {
  const found = await retryStorageOperation(async (attempt) => {
    const stored = attempt > 0 && (await findAddress().catch(ignoreMissing));
    if (!stored) await upload();
    return stored;
  });
  return found || retryStorageOperation(findAddress);
}

/** Returns the file's address, or an empty text if the cloud doesn't have the file. */
export async function findStoredFile(path: string): Promise<string> {
  const [{ firebaseStorage }, { getDownloadURL, ref }] = await loadFileService();
  return getDownloadURL(ref(firebaseStorage, path)).catch(ignoreMissing);
}

function ignoreMissing(error: unknown): "" {
  if (toFields(error).code === "storage/object-not-found") return "";
  throw error;
}

const MAX_ATTEMPTS = 3;
const PAUSE_MS = 250;

/** Repeats an operation that a bad line interrupted, but not one that the cloud refused. */
async function retryStorageOperation<Result>(
  operate: (attempt: number) => Promise<Result>,
  attempt = 0,
): Promise<Result> {
  try {
    return await operate(attempt);
  } catch (error) {
    if (attempt + 1 >= MAX_ATTEMPTS || !isLostConnection(error)) throw error;
    await new Promise((resolve) => setTimeout(resolve, PAUSE_MS * (attempt + 1)));
    return retryStorageOperation(operate, attempt + 1);
  }
}

function isLostConnection(error: unknown): boolean {
  const { code, message } = toFields(error);
  const isLostFetch = error instanceof TypeError && /fetch|network/.test(toLowerText(message));
  return isLostFetch || ["storage/unknown", "storage/retry-limit-exceeded"].includes(toText(code));
}
