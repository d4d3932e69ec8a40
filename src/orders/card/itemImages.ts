import { type Fields, toFields } from "../../core/rules/cloudValues";
import { asArray, firstText, toText } from "../../core/rules/text";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { findProductById } from "../../goods/stock/findProduct";

/** The product that a line sold, as the inventory has it now; undefined once it is gone. */
export function findInventoryProductForItem(
  item: Fields,
  activeInventory: readonly InventoryProduct[],
): InventoryProduct | undefined {
  const { productId, id, inventoryId, productRef, baseProductId, product } = item;
  for (const reference of [productId, id, inventoryId, productRef, baseProductId, toFields(product).id]) {
    const found = findProductById(activeInventory, reference);
    if (found) return found;
  }
  return undefined;
}

const THUMBNAILS = ["thumbnailUrl", "thumbUrl", "thumbnail"];
const ALL_THUMBNAILS = [...THUMBNAILS, "thumb", "imageThumb"];
const ITEM_FIELDS = [...ALL_THUMBNAILS, "imageUrl", "photoUrl", "productImage", "productPhoto", "image"];
const FILE_FIELDS = ["thumbUrl", "thumbnailUrl", "previewUrl", "url"];

/** All addresses that may show what was sold, the nearest first: products change their pictures, and lose them. */
export function getOrderItemImageCandidates(item: Fields, inventoryProduct?: InventoryProduct): string[] {
  const product = toFields(inventoryProduct);
  const variant = findItemVariant(item, product);
  const addresses = [
    ...[...readAll(item, ITEM_FIELDS), firstImage(item)],
    ...[...readAll(toFields(item.product), [...THUMBNAILS, "imageUrl", "image"]), firstImage(toFields(item.product))],
    ...readAll(toFields(item.productSnapshot), ["thumbnailUrl", "imageUrl", "image"]),
    ...[firstImage(toFields(item.productSnapshot)), ...listFileAddresses(item)],
    ...[...readAll(variant, ["thumbnailUrl", "thumbUrl", "imageUrl", "image"]), ...asArray(variant.images)],
    ...[...readAll(product, [...ALL_THUMBNAILS, "imageUrl", "image"]), ...asArray(product.images)],
    ...listFileAddresses(product),
  ];
  return [...new Set(addresses.map((address) => toText(address).trim()))].filter(Boolean);
}

const readAll = (record: Fields, fields: readonly string[]) => fields.map((field) => record[field]);
const firstImage = ({ images }: Fields) => asArray(images)[0];

function listFileAddresses({ inventoryMediaStorage }: Fields): unknown[] {
  const [first] = asArray(toFields(inventoryMediaStorage).refs);
  return readAll(toFields(first), FILE_FIELDS);
}

function findItemVariant({ variantId, variantName, variant }: Fields, product: Fields): Fields {
  const { id, name } = toFields(variant);
  const wanted = firstText(variantId, id, variantName, name);
  const isWanted = (own: Fields) => [own.id, own.name].some((text) => toText(text).trim() === wanted);
  return toFields(wanted && asArray(product.variants).map(toFields).find(isWanted));
}

/** The address to show once some have failed to load; undefined when none is left. */
export function pickImage(candidates: readonly string[], failed: readonly string[]): string | undefined {
  return candidates.find((address) => !failed.includes(address));
}

/** Heights in `rem`, which follow the size of the text. */
const USUAL_EDGE_LENGTH = 2.5;
const EDGE_LENGTHS = [3, 2.75, USUAL_EDGE_LENGTH, 2.25, 2];

export function getThumbnailEdgeLength(wanted = USUAL_EDGE_LENGTH): number {
  return EDGE_LENGTHS.includes(wanted) ? wanted : USUAL_EDGE_LENGTH;
}

type LoadedPicture = Pick<HTMLImageElement, "naturalWidth" | "naturalHeight">;

/** How wide a picture's box is for its height: narrower for a tall one, so that the text beside it gets the room. */
export function getThumbnailWidthRatio({ naturalWidth, naturalHeight }: LoadedPicture): number {
  const ratio = naturalWidth > 0 && naturalHeight > 0 ? naturalWidth / naturalHeight : 1;
  return Math.min(1, Math.max(0.45, ratio));
}
