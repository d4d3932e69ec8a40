/*
 * Searches the source of a snapshot for images that are still local and returns an issue for each,
 * with the path where the image stands. The list functions only pair an image with its path,
 * without judging it, and findLocalImages then filters the pairs in one place. Products are
 * handled in slices, so the caller has to drive the generator to its end to get the issues.
 */
import { type Fields, toFields } from "../../../core/rules/cloudValues";
import { isLocalImageSource } from "../../../core/rules/safeAddresses";
import { asArray } from "../../../core/rules/text";
import { filterInSlices, mapInSlices, type SlicedWork } from "../../../core/runtime/slices";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { isPublicProduct } from "../../../goods/model/publicProduct";
import { readCatalogSource, type SnapshotInput } from "../buildSnapshot";
import { firstSet } from "../snapshotValues";
import { buildIssue, type SnapshotValidationIssue, UPLOAD_IMAGE_FIRST } from "./validationIssues";

/**
 * The image stays unknown and may be undefined, since the pairs are made before anything checks
 * them.
 */
type PlacedImage = [path: string, image: unknown];

/**
 * Finds photos that only exist on this device. A snapshot leaves them out silently, so they are searched for in its
 * source, where buyers would miss them.
 */
export function* findUnuploadedCatalogImages(input: SnapshotInput): SlicedWork<SnapshotValidationIssue[]> {
  const { record, items } = readCatalogSource(input);
  // Filtering comes before numbering, so the paths count public products only. If the first of two
  // items isn't public, the second is reported as "products.0".
  const products = yield* filterInSlices(items, isPublicProduct);
  const ofProducts = yield* mapInSlices([...products.entries()], ([index, product]) =>
    findLocalImages(listProductImages(product, `products.${index}`)),
  );
  const ofStore = [
    ...listStoreImages(record),
    ...asArray(firstSet(record.catalogCategories, record.categories)).flatMap(listCategoryImages),
  ];
  // Issues of the store and its categories come first, although the products were searched before
  // them.
  return [...findLocalImages(ofStore), ...ofProducts.flat()];
}

/**
 * buildIssue gets no severity here, so each of these issues is "high" and counts as blocking.
 */
const findLocalImages = (images: PlacedImage[]) =>
  images.filter(([, image]) => isLocalImageSource(image)).map(([path]) => buildIssue(path, UPLOAD_IMAGE_FIRST));

function listStoreImages(record: Fields): PlacedImage[] {
  const about = toFields(record.about);
  return [
    ["store.logo", firstSet(record.storeLogo, record.customLogo, record.logoUrl)],
    ...placeImages(firstSet(about.photos, record.catalogAboutPhotos), "store.aboutPhotos"),
    ...asArray(firstSet(about.blocks, record.catalogAboutBlocks)).flatMap((value, index): PlacedImage[] => {
      // Blocks of another type give no pairs but still use up an index: an image block after a
      // text block is "store.aboutBlocks.1".
      const { type, src, image, url, images } = toFields(value);
      const path = `store.aboutBlocks.${index}`;
      return type === "image"
        ? [[`${path}.src`, firstSet(src, image, url)], ...placeImages(images, `${path}.images`)]
        : [];
    }),
  ];
}

function listCategoryImages(category: unknown, index: number): PlacedImage[] {
  const { imageUrl, coverImage, image } = toFields(category);
  return [[`categories.${index}.imageUrl`, firstSet(imageUrl, coverImage, image)]];
}

function listProductImages(product: InventoryProduct, path: string): PlacedImage[] {
  // Variants and addons hold their images in the same two fields as the product, so listOwnImages
  // reads them too. The photo of the second variant becomes "products.0.variants.1.image".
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
