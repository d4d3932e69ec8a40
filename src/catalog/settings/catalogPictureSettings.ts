import { type Fields, isRecord } from "../../core/rules/cloudValues";
import { asArray } from "../../core/rules/text";
import { type CatalogCategory, normalizeCatalogCategories } from "../../goods/model/catalogCategories";
import {
  type CatalogWatermarkSettings,
  normalizeCatalogWatermark,
} from "../../inventory/media/watermark/watermarkSettings";
import type { SettingsGroup } from "../../store-settings/settingsGroup";
import {
  buildCatalogAboutBlocks,
  type CatalogAboutBlock,
  getAboutBlocksImageUrls,
  getAboutBlocksText,
} from "../about/aboutBlocks";

/** What buyers see of a store besides its products. Each part can contain pictures. */
export interface CatalogPictureValues {
  catalogCategories: CatalogCategory[];
  catalogAboutBlocks: CatalogAboutBlock[];
  /** The uploaded files of the photos in those blocks. */
  catalogAboutPhotoAssets: Fields[];
  catalogWatermark: CatalogWatermarkSettings;
}

export const catalogPictureSettings: SettingsGroup<CatalogPictureValues> = {
  read: (store) => ({
    catalogCategories: normalizeCatalogCategories(store.catalogCategories),
    catalogAboutBlocks: buildCatalogAboutBlocks(store),
    catalogAboutPhotoAssets: asArray(store.catalogAboutPhotoAssets).filter(isRecord),
    catalogWatermark: normalizeCatalogWatermark(store),
  }),
  write: ({ catalogCategories, catalogAboutBlocks, catalogAboutPhotoAssets, catalogWatermark }) => ({
    catalogCategories: normalizeCatalogCategories(catalogCategories),
    catalogAboutBlocks,
    catalogAboutPhotoAssets,
    // These fields are for earlier versions. They are always written, because a text that was removed from the blocks
    // would otherwise come back from them.
    catalogAboutDescription: getAboutBlocksText(catalogAboutBlocks),
    catalogAboutPhotos: getAboutBlocksImageUrls(catalogAboutBlocks),
    catalogWatermark: normalizeCatalogWatermark(catalogWatermark),
  }),
};
