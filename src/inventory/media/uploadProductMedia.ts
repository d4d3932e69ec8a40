import { slugifyMediaSegment } from "../../core/backend/storeMedia";
import { isStoreMediaDataUrl } from "../../core/rules/inlineImages";
import { firstText } from "../../core/rules/text";
import { getPhotoUrl, listPhotos } from "../../goods/model/productPhotos";
import type { InventoryMediaRef, InventoryProduct } from "../../goods/model/productRecord";
import type { PhotoPlace } from "./mediaFiles";

type PhotoOwner = Omit<PhotoPlace, "index">;

interface PhotographedPart {
  id?: string;
  name?: string;
  image?: string;
  images?: string[];
  imageStoragePaths?: string[];
}

/**
 * Uploads the photos that a product holds as text, and returns the product with their addresses. They are sent one
 * after the other: all at once would take just as long on a phone's line, and more of its memory.
 */
export async function uploadInventoryProductMedia(
  product: InventoryProduct,
  uploadPhoto: (dataUrl: string, place: PhotoPlace) => Promise<InventoryMediaRef>,
): Promise<InventoryProduct> {
  const known = product.inventoryMediaStorage?.refs ?? [];
  const refs: InventoryMediaRef[] = [];

  async function upload<Part extends PhotographedPart>(part: Part, owner: PhotoOwner): Promise<Part> {
    const images: string[] = [];
    const ownRefs: InventoryMediaRef[] = [];
    for (const [index, photo] of listPhotos(part).entries()) {
      const isSame = (ref: InventoryMediaRef) => {
        const { scope = "product", ownerId = "main" } = ref;
        return getPhotoUrl(ref) === photo && scope === owner.scope && ownerId === owner.ownerId;
      };
      const stored = isStoreMediaDataUrl(photo) ? await uploadPhoto(photo, { ...owner, index }) : known.find(isSame);
      const url = stored ? getPhotoUrl(stored) : photo;
      images.push(url);
      if (stored) ownRefs.push({ ...stored, url, index });
    }
    refs.push(...ownRefs);
    const imageStoragePaths = ownRefs.length > 0 ? ownRefs.map(({ path }) => path) : part.imageStoragePaths;
    return { ...part, image: images[0] ?? "", images, ...(imageStoragePaths && { imageStoragePaths }) };
  }

  async function uploadParts<Part extends PhotographedPart>(
    parts: readonly Part[] = [],
    scope: PhotoPlace["scope"],
  ): Promise<Part[]> {
    const uploaded: Part[] = [];
    for (const part of parts) {
      const ownerId = slugifyMediaSegment(firstText(part.id, part.name), scope);
      uploaded.push(await upload(part, { productId: product.id, scope, ownerId }));
    }
    return uploaded;
  }

  const photographed = {
    ...(await upload(product, { productId: product.id, scope: "product", ownerId: "main" })),
    variants: await uploadParts(product.variants, "variant"),
    addons: await uploadParts(product.addons, "addon"),
    componentItems: await uploadParts(product.componentItems, "component"),
  };
  if (refs.length === 0) return photographed;
  // This is when somebody chose the photos, and not when there was a network, because the later of two choices counts.
  const updatedAt = product.updatedAt || new Date().toISOString();
  return { ...photographed, inventoryMediaStorage: { version: 1, provider: "firebase_storage", updatedAt, refs } };
}
