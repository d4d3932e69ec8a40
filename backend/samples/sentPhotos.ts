import type { InventoryProduct } from "../../src/goods/model/productRecord";
import { buildInventoryMediaPath } from "../../src/inventory/media/mediaFiles";
import { uploadInventoryProductMedia } from "../../src/inventory/media/uploadProductMedia";
import type { Draft } from "../draft";
import { keepFile } from "../files/storedFiles";

/** Where the backend is reached, and the bucket in which the application looks for files. */
export interface FilePlaces {
  url: string;
  bucket: string;
}

interface SentProducts {
  products: readonly InventoryProduct[];
  /** Saves the photos as files. Must be called once there is a store that they can belong to. */
  keepPhotos: (draft: Draft, owner: { uid: string; name: string; email: string }) => void;
}

/**
 * Returns the products as they are once a device has sent their photos: the photos are files, and the records hold
 * their addresses.
 */
export async function sendPhotos(
  given: readonly InventoryProduct[],
  { url, bucket }: FilePlaces,
): Promise<SentProducts> {
  const files = new Map<string, Buffer>();
  const contentType = "image/webp";
  const products: InventoryProduct[] = [];
  for (const product of given) {
    const { storeId = "" } = product;
    const sent = await uploadInventoryProductMedia(product, async (photo, { index, ...place }) => {
      const path = buildInventoryMediaPath({ ...place, storeId, fileName: `img-${index}.webp` });
      const bytes = Buffer.from(photo.slice(photo.indexOf(",") + 1), "base64");
      files.set(path, bytes);
      return {
        path,
        url: `${url}/v0/b/${bucket}/o/${encodeURIComponent(path)}?alt=media`,
        contentType,
        size: bytes.length,
        // The photos are small enough for lists.
        thumbPath: "",
        thumbUrl: "",
        thumbContentType: "",
        thumbSize: 0,
        thumbWidth: 0,
        thumbHeight: 0,
        scope: place.scope,
        ownerId: place.ownerId,
        index,
      };
    });
    products.push(sent);
  }
  return {
    products,
    keepPhotos(draft, owner) {
      const caller = { ...owner, provider: "google.com" } as const;
      const description = { contentType, metadata: { ownerUid: owner.uid } };
      for (const [name, bytes] of files) keepFile(draft, { caller, place: { bucket, name }, description }, bytes);
    },
  };
}
