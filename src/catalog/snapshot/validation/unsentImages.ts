import { type Fields, isRecord, toFields } from "../../../core/rules/cloudValues";
import { isLocalImageSource } from "../../../core/rules/safeAddresses";
import { asArray } from "../../../core/rules/text";
import type { InventoryProduct } from "../../../inventory/model/productRecord";
import { getPublicVisibleProducts } from "../../publicProducts";
import type { SnapshotValidationIssue } from "../../publish/publication";
import { buildIssue, SnapshotValidationError, UPLOAD_IMAGE_FIRST } from "./validationIssues";

interface PublicationSource {
  /** A catalog's own record, where it is published from that. */
  catalog?: unknown;
  store?: unknown;
  inventoryItems?: readonly unknown[];
}

type PlacedImage = [path: string, image: unknown];

/**
 * Photos that lie only on this device. A snapshot leaves them out without a word, so they are looked for in what it is made
 * of, where buyers would miss them.
 */
export function findUnuploadedCatalogImages(source: PublicationSource): SnapshotValidationIssue[] {
  const record = toFields(source.catalog || source.store);
  return [
    ...listStoreImages(record),
    ...asArray(record.catalogCategories || record.categories).flatMap(listCategoryImages),
    ...listVisibleProducts(source).flatMap((product, index) => listProductImages(product, `products.${index}`)),
  ]
    .filter(([, image]) => isLocalImageSource(image))
    .map(([path]) => buildIssue(path, UPLOAD_IMAGE_FIRST));
}

export function assertCatalogImagesUploaded(source: PublicationSource): void {
  const issues = findUnuploadedCatalogImages(source);
  if (issues.length > 0) throw new SnapshotValidationError(UPLOAD_IMAGE_FIRST, issues);
}

function listStoreImages(record: Fields): PlacedImage[] {
  const about = toFields(record.about);
  return [
    ["store.logo", record.storeLogo || record.customLogo || record.logoUrl],
    ...placeImages(about.photos || record.catalogAboutPhotos, "store.aboutPhotos"),
    ...asArray(about.blocks || record.catalogAboutBlocks).flatMap((value, index): PlacedImage[] => {
      const { type, src, image, url, images } = toFields(value);
      const path = `store.aboutBlocks.${index}`;
      return type === "image" ? [[`${path}.src`, src || image || url], ...placeImages(images, `${path}.images`)] : [];
    }),
  ];
}

function listCategoryImages(category: unknown, index: number): PlacedImage[] {
  const { imageUrl, coverImage, image } = toFields(category);
  return [[`categories.${index}.imageUrl`, imageUrl || coverImage || image]];
}

function listVisibleProducts({ catalog, store, inventoryItems }: PublicationSource): InventoryProduct[] {
  const { items, products } = toFields(catalog);
  const storeId = toFields(store).id;
  const ofStore = asArray(inventoryItems).filter((item) => !storeId || toFields(item).storeId === storeId);
  const candidates = catalog ? asArray(items || products) : ofStore;
  return getPublicVisibleProducts(candidates.filter(isRecord) as unknown as InventoryProduct[]);
}

function listProductImages(product: InventoryProduct, path: string): PlacedImage[] {
  const parts = (name: "variants" | "addons") =>
    asArray(product[name]).flatMap((part, index) => listOwnImages(part, `${path}.${name}.${index}`));
  return [...listOwnImages(product, path), ...parts("variants"), ...parts("addons")];
}

function listOwnImages(holder: unknown, path: string): PlacedImage[] {
  const { image, images } = toFields(holder);
  return [[`${path}.image`, image], ...placeImages(images, `${path}.images`)];
}

function placeImages(images: unknown, path: string): PlacedImage[] {
  return asArray(images).map((image, index) => [`${path}.${index}`, image]);
}
