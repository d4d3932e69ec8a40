/*
 * Takes a picked picture through checks, shrinking, upload and a final reading of its record.
 * Name, type and emptiness are judged on the chosen file; weight and dimensions on the one that is
 * really sent, which may have been re-encoded. Any step that throws ends the run, so nothing is
 * uploaded before ownership and weight have passed.
 */
import { type UploadProgress, uploadWithProgress } from "../../../core/backend/resumableUpload";
import { confirmStoreMediaOwner } from "../../../core/backend/storeOwnership";
import { readImageAsset } from "../../../store-design/storeBrand";
import { loadImage } from "../../../ui/images/loadImage";
import {
  buildPremiumAssetStoragePath,
  checkPremiumAssetDimensions,
  findPremiumAssetFault,
  findPremiumAssetWeightFault,
  type PremiumAssetType,
} from "./assetRules";
import { optimizePremiumAssetFile } from "./reencodeImage";

export type PremiumImageAsset = NonNullable<ReturnType<typeof readImageAsset>>;

interface PremiumAssetUpload {
  storeId: string;
  type: PremiumAssetType;
  file: File;
  onProgress?: (progress: UploadProgress) => void;
}

/** Uploads a chosen picture to the cloud, where buyers see it. Rejects with a text for the owner. */
export async function uploadPremiumStoreAsset({ storeId, type, file, onProgress }: PremiumAssetUpload) {
  throwFault(findPremiumAssetFault(file));
  // Checked first, so that without a network nobody waits for a heavy photo to be made smaller.
  const { accountOwnerUid } = await confirmStoreMediaOwner(storeId.trim());
  const { file: picture, warnings } = await optimizePremiumAssetFile(file, type);
  // Shrinking can hand back the original or a file that is still too heavy, with only a warning,
  // so the limit has to be enforced here.
  throwFault(findPremiumAssetWeightFault(picture, type));
  const dimensions = await readImageFileDimensions(picture);

  // Uses the new file's type: a heavy PNG that was rewritten as WebP must get the ending `.webp`.
  const path = buildPremiumAssetStoragePath(storeId, type, picture.type);
  const url = await uploadWithProgress({
    path,
    file: picture,
    metadata: {
      contentType: picture.type,
      cacheControl: "public, max-age=31536000, immutable",
      customMetadata: {
        ownerUid: accountOwnerUid,
        storeId: storeId.trim(),
        assetType: type,
        quorviAsset: "premium-store",
      },
    },
    onProgress,
  });
  const { size, type: contentType } = picture;
  const asset = readImageAsset({ path, url, contentType, size, ...dimensions, uploadedAt: new Date().toISOString() });
  if (!asset) throw new Error("La URL final del asset no es segura.");
  return { asset, warnings: [...warnings, ...checkPremiumAssetDimensions(dimensions, type)] };
}

function throwFault(fault: string): void {
  if (fault) throw new Error(fault);
}

async function readImageFileDimensions(file: Blob): Promise<{ width: number; height: number }> {
  const address = URL.createObjectURL(file);
  try {
    const { naturalWidth, naturalHeight } = await loadImage(address);
    return { width: naturalWidth, height: naturalHeight };
  } catch {
    throw new Error("No se pudieron leer las dimensiones de la imagen.");
  } finally {
    // Runs after a failed load too; otherwise the browser would hold the file in memory until the
    // page is closed.
    URL.revokeObjectURL(address);
  }
}
