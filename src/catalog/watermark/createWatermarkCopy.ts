import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { loadFileService, slugifyMediaSegment } from "../../core/backend/storeMedia";
import type { StoreMediaOwnerContext } from "../../core/backend/storeOwnership";
import { digestSha256 } from "../../core/rules/sha256";
import {
  buildInventoryMediaPath,
  findStoredFile,
  PRODUCT_IMAGE_MAX_BYTES,
  uploadOrReuseStorageObject,
} from "../../inventory/media/mediaFiles";
import { renderWatermarkedImage } from "../../inventory/media/watermark/renderWatermarkedImage";
import type { LoadWatermarkLogo } from "../../inventory/media/watermark/watermarkPictures";
import type { CatalogWatermarkSettings } from "../../inventory/media/watermark/watermarkSettings";

interface CopiedPhoto {
  source: string;
  watermark: CatalogWatermarkSettings;
  storeId: string;
  productId: string;
  authContext: StoreMediaOwnerContext;
  loadLogo: LoadWatermarkLogo;
}

/** The version of the drawing code. Increase it after a change, so that all copies are made again. */
const RENDERER_VERSION = 1;

/** Returns the same text for watermarks that look the same. */
export function describeMark({ layers }: CatalogWatermarkSettings): string {
  return JSON.stringify({ renderer: RENDERER_VERSION, layers });
}

const COPY_QUALITY = 0.88;

/**
 * Returns the address of the photo's watermarked copy, and creates it if necessary. The copy's name is derived from its
 * content, so that it is found again, even if another device has made it.
 */
export async function createCatalogWatermarkCopy(photo: CopiedPhoto): Promise<string> {
  const { source, watermark, storeId, productId, loadLogo } = photo;
  const content = JSON.stringify({ renderer: RENDERER_VERSION, source, layers: watermark.layers });
  const name = `catalog-${digestSha256(content)}`;
  const buildPath = (extension: string) =>
    buildInventoryMediaPath({
      storeId,
      productId,
      scope: "product",
      ownerId: "main",
      fileName: `${name}.${extension}`,
    });
  const stored = await awaitCloudWrite(() => findStoredFile(buildPath("webp")));
  if (stored) return stored;

  const rendering = { source, watermarkSettings: watermark, outputType: "image/webp", quality: COPY_QUALITY, loadLogo };
  const copy = await renderWatermarkedImage(rendering);
  const path = buildPath(/webp|png/.exec(copy.type)?.[0] ?? "jpg");
  // A device that can't write WebP has stored its copies with another extension.
  const storedOtherwise = copy.type !== "image/webp" && (await awaitCloudWrite(() => findStoredFile(path)));
  if (storedOtherwise) return storedOtherwise;
  if (copy.size > PRODUCT_IMAGE_MAX_BYTES) {
    throw new Error("La copia con marca de agua supera 5 MB. Reduce el tamaño de la foto original.");
  }
  return storeCopy(copy, path, photo);
}

const UPLOAD_LIMIT_MS = 120_000;

async function storeCopy(copy: Blob, path: string, { storeId, productId, authContext }: CopiedPhoto): Promise<string> {
  const [{ firebaseStorage }, { getDownloadURL, ref, uploadBytes }] = await loadFileService();
  const file = ref(firebaseStorage, path);
  const metadata = {
    contentType: copy.type,
    cacheControl: "public, max-age=31536000, immutable",
    customMetadata: {
      storeId: slugifyMediaSegment(storeId, "store"),
      productId: slugifyMediaSegment(productId, "product"),
      scope: "product",
      ownerId: "main",
      mediaRole: "catalog-watermark",
      ownerUid: authContext.accountOwnerUid,
      profileInviteSessionId: authContext.profileInviteSessionId,
    },
  };
  const sending = {
    upload: () => uploadBytes(file, copy, metadata),
    findAddress: () => getDownloadURL(file),
  };
  try {
    return await awaitCloudWrite(() => uploadOrReuseStorageObject(sending), UPLOAD_LIMIT_MS);
  } catch (error) {
    // Another device may have stored the same copy meanwhile.
    const stored = await awaitCloudWrite(() => findStoredFile(path)).catch(() => "");
    if (stored) return stored;
    throw error;
  }
}
