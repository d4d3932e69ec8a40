import { asArray, toText } from "./text";

/** Photos that still lie inside a record, as text: they are uploaded before the record goes to the cloud. */
export function isStoreMediaDataUrl(value: unknown): boolean {
  return /^\s*data:image\/(jpe?g|png|webp);base64,/i.test(toText(value));
}

interface PhotoHolder {
  image?: unknown;
  images?: unknown;
}

interface PhotographedProduct extends PhotoHolder {
  variants?: unknown;
  addons?: unknown;
  componentItems?: unknown;
}

export function hasInlineProductImage(product: PhotographedProduct): boolean {
  const parts = [product.variants, product.addons, product.componentItems].flatMap(asArray) as PhotoHolder[];
  return [product, ...parts].some(({ image, images }) => [image, ...asArray(images)].some(isStoreMediaDataUrl));
}
