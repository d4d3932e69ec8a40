import type { StoreRecord } from "../../../core/rules/accountRecords";
import { firstText } from "../../../core/rules/text";
import { collectProductImageUrls } from "../../../goods/model/productImages";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { isPublicProduct } from "../../../goods/model/publicProduct";
import { normalizeCatalogWatermarkLayer } from "../../../inventory/media/watermark/watermarkSettings";
import { type CatalogAboutBlock, getAboutBlocksImageUrls } from "../../about/aboutBlocks";

/** Returns the first product photo that buyers see. Empty if no product has one. */
export function findProductPhoto(products: readonly InventoryProduct[]): string {
  for (const product of products) {
    const [photo] = isPublicProduct(product) ? collectProductImageUrls(product) : [];
    if (photo) return photo;
  }
  return "";
}

interface StorePictures {
  customLogo: string;
  catalogAboutBlocks: CatalogAboutBlock[];
}

/** Returns a replacement for a product's photo: one from the page about the store, or else the logo. */
export function findStorePhoto({ catalogAboutBlocks, customLogo }: StorePictures, store: StoreRecord): string {
  return firstText(getAboutBlocksImageUrls(catalogAboutBlocks)[0], customLogo, store.storeLogo);
}

/** Returns the logo in the form that the watermark can show. Empty for a store without one. */
export function findMarkLogo({ customLogo }: StorePictures, store: StoreRecord): string {
  return normalizeCatalogWatermarkLayer({ imageUrl: firstText(customLogo, store.storeLogo) }).imageUrl;
}
