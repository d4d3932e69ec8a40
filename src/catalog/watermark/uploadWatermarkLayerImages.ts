/*
 * Sends the layers' image values through the media upload one after the other and returns
 * normalized settings that hold the resulting values. If one upload rejects, no settings are
 * returned.
 */
import { uploadStoreMediaValue } from "../../core/backend/storeMedia";
import type { StoreMediaOwnerContext } from "../../core/backend/storeOwnership";
import {
  type CatalogWatermarkSettings,
  normalizeCatalogWatermark,
} from "../../inventory/media/watermark/watermarkSettings";

/** Uploads the pictures that a store has chosen for its watermark. Published photos then need new copies. */
export async function uploadWatermarkLayerImages(
  watermark: CatalogWatermarkSettings,
  owner: StoreMediaOwnerContext,
): Promise<CatalogWatermarkSettings> {
  const layers = [];
  for (const [index, layer] of watermark.layers.entries()) {
    // The id follows the layer's place and counts from 1, so index 0 becomes layer-1.
    const place = { ...owner, kind: "watermark", ownerId: `layer-${index + 1}` } as const;
    const { value } = await uploadStoreMediaValue({ ...place, value: layer.imageUrl });
    layers.push({ ...layer, imageUrl: value });
  }
  return normalizeCatalogWatermark({ ...watermark, layers, embedded: false });
}
