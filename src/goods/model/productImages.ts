import { type Fields, toFields } from "../../core/rules/cloudValues";
import { sanitizeImageSource, sanitizeRemoteUrl } from "../../core/rules/safeAddresses";
import { APPLICATION_ICON } from "../../core/rules/storeLogo";
import { asArray, firstText } from "../../core/rules/text";
import { parseAddress } from "../../core/settings/storeAddresses";
import { getPhotoUrl } from "./productPhotos";
import type { InventoryMediaRef } from "./productRecord";

/** Those of the chosen variant come first. Older records and imports have their photos under other names. */
export function collectProductImageUrls(product: object, variant?: object | null): string[] {
  return [...new Set([...listOwnPhotos(toFields(variant)), ...listOwnPhotos(toFields(product))])];
}

function listOwnPhotos(holder: Fields): string[] {
  const { images, imageUrls, image, imageUrl, inventoryMediaStorage } = holder;
  const lists = [asArray(images), asArray(imageUrls), [firstText(image, imageUrl)]];
  const stored = asArray(toFields(inventoryMediaStorage).refs) as InventoryMediaRef[];
  const files = stored.filter(({ scope = "product" }) => scope === "product").sort((a, b) => a.index - b.index);
  const photos = [...(lists.find(({ length }) => length > 0) ?? []), ...files.map(getPhotoUrl)];
  return photos.map(sanitizeImageSource).filter(Boolean);
}

/** The small copy of each photo that `collectProductImageUrls` gives; empty where there is none. */
export function getProductPreviewImageUrls(product: object, variant?: object | null): string[] {
  const previews = new Map<string, string>();
  for (const holder of [toFields(product), toFields(variant)]) {
    const small = listOwnPreviews(holder);
    for (const [place, photo] of listOwnPhotos(holder).entries()) previews.set(photo, small[place] ?? "");
  }
  return collectProductImageUrls(product, variant).map((photo) => previews.get(photo) ?? "");
}

function listOwnPreviews(holder: Fields): string[] {
  const { thumbnails, thumbnailUrls, thumbUrls, previewImages } = holder;
  const list = [thumbnails, thumbnailUrls, thumbUrls, previewImages].map(asArray).find(({ length }) => length > 0);
  if (list) return list.map(sanitizeImageSource);
  const { thumbnail, thumbUrl, thumbnailUrl, previewImage, previewImageUrl, previewUrl } = holder;
  const { lowQualityImage, lowQualityImageUrl } = holder;
  const single = [thumbnail, thumbUrl, thumbnailUrl, previewImage, previewImageUrl, previewUrl];
  return [sanitizeImageSource(firstText(...single, lowQualityImage, lowQualityImageUrl))];
}

/** What a product's card shows. */
export function getItemThumbnailUrl(item: object): string {
  const { thumbnail, thumbUrl, thumbnailUrl, image } = toFields(item);
  return firstText(thumbnail, thumbUrl, thumbnailUrl, collectProductImageUrls(item)[0], image);
}

/** What chats show beside a product's link: the store's logo for one without a photo. */
export function getProductThumbnailUrl(product: object, fallbackLogo: unknown): string {
  const { thumbnail, thumbUrl, thumbnailUrl, imageThumb } = toFields(product);
  const photos = [collectProductImageUrls(product)[0], thumbnail, thumbUrl, thumbnailUrl, imageThumb];
  const address = parseAddress(photos.map(sanitizeRemoteUrl).find(Boolean) ?? "");
  address?.searchParams.set("quorviPreview", "product-image-direct-v3");
  return address?.href || sanitizeRemoteUrl(fallbackLogo) || APPLICATION_ICON;
}
