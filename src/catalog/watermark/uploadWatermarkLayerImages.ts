import { uploadStoreMediaValue } from "../../core/backend/storeMedia";
import type { StoreMediaOwnerContext } from "../../core/backend/storeOwnership";
import {
  type CatalogWatermarkSettings,
  normalizeCatalogWatermark,
} from "../../inventory/media/watermark/watermarkSettings";

/** Sends the pictures that a store chose as its mark. Published photos have to be marked anew with them. */
export async function uploadWatermarkLayerImages(
  watermark: CatalogWatermarkSettings,
  owner: StoreMediaOwnerContext,
): Promise<CatalogWatermarkSettings> {
  const layers = [];
  for (const [index, layer] of watermark.layers.entries()) {
    const place = { ...owner, kind: "watermark", ownerId: `layer-${index + 1}` } as const;
    const { value } = await uploadStoreMediaValue({ ...place, value: layer.imageUrl });
    layers.push({ ...layer, imageUrl: value });
  }
  return normalizeCatalogWatermark({ ...watermark, layers, embedded: false });
}
