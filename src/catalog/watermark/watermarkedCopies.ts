import type { StoreMediaOwnerContext } from "../../core/backend/storeOwnership";
import { toFields } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";
import { mapWithConcurrency } from "../../core/runtime/mapWithConcurrency";
import { createLogoLoader } from "../../inventory/media/watermark/watermarkPictures";
import { needsWatermarkOverlay } from "../../inventory/media/watermark/watermarkPlacement";
import {
  type CatalogWatermarkSettings,
  normalizeCatalogWatermark,
} from "../../inventory/media/watermark/watermarkSettings";
import type { PublishObserver } from "../publish/publication";
import type { PublicCatalogSnapshot, SnapshotProduct } from "../snapshot/snapshotRecord";
import { createCatalogWatermarkCopy, describeMark } from "./createWatermarkCopy";
import { keepKnownCopies, readKnownCopies } from "./knownCopies";

interface MarkingOptions extends PublishObserver {
  /** The account for which the copies are uploaded. */
  authContext: StoreMediaOwnerContext;
}

const WORKERS = 3;

/**
 * Returns the snapshot with watermarked copies of its products' photos. The original files stay unchanged. Existing
 * copies are used again, so that only new photos or a new watermark take time. If one photo can't be marked, everything
 * fails, because buyers would otherwise get it without a watermark.
 */
export async function applyCatalogWatermarkToSnapshot(
  snapshot: PublicCatalogSnapshot,
  { authContext, onProgress, signal }: MarkingOptions,
): Promise<PublicCatalogSnapshot> {
  if (!needsWatermarkOverlay(snapshot)) return snapshot;
  const watermark = normalizeCatalogWatermark(snapshot);
  const storeId = snapshot.orderTarget.storeId ?? "";
  const mark = describeMark(watermark);
  const known = await readKnownCopies(storeId, mark);
  const used = new Map<string, string>();
  const loadLogo = createLogoLoader();

  const total = snapshot.products.reduce((count, product) => count + countPhotos(product), 0);
  let completed = 0;
  const report = (message: string) => {
    const percent = total > 0 ? Math.round((completed * 100) / total) : 100;
    onProgress?.({ phase: "watermark", completed, total, percent, message });
  };

  const findCopy = async (productId: string, source: string) => {
    signal?.throwIfAborted();
    const key = `${productId} ${source}`;
    const place = { source, watermark, storeId, productId, authContext, loadLogo };
    const address = known.get(key) ?? (await createCatalogWatermarkCopy(place));
    used.set(key, address);
    completed++;
    report(`Aplicando marca de agua: ${completed} de ${total} fotos...`);
    return address;
  };

  report(total > 0 ? `Preparando 0 de ${total} fotos con marca de agua...` : "Preparando el catálogo...");
  try {
    const markOne = (product: SnapshotProduct) =>
      markProduct(product, watermark, (source) => findCopy(product.id, source)).catch((cause: unknown) => {
        signal?.throwIfAborted();
        // The error names the product, because nobody could find the photo among hundreds.
        throw new Error(`${product.name}: ${toText(toFields(cause).message)}`, { cause });
      });
    const products = await mapWithConcurrency(snapshot.products, markOne, WORKERS);
    report("Fotos preparadas. Publicando el catálogo...");
    return {
      ...snapshot,
      products,
      settings: { ...snapshot.settings, catalogWatermark: { ...watermark, embedded: true } },
    };
  } finally {
    const isWhole = completed === total;
    const addresses = isWhole ? used : new Map([...known, ...used]);
    const hasChanged = addresses.size !== known.size || [...used.keys()].some((key) => !known.has(key));
    if (hasChanged) await keepKnownCopies(storeId, { mark, addresses });
  }
}

interface PhotographedPart {
  image?: string;
  images?: string[];
}

const listParts = (product: SnapshotProduct): PhotographedPart[] => [
  product,
  ...(product.variants ?? []),
  ...(product.addons ?? []),
];

function countPhotos(product: SnapshotProduct): number {
  const photos = listParts(product).flatMap(({ image, images = [] }) => [image, ...images]);
  return new Set(photos.filter(Boolean)).size;
}

/**
 * Marks a product's photos one after the other, so that a photo that a variant shares with its product is only marked
 * once.
 */
async function markProduct(
  product: SnapshotProduct,
  { merchantEnabled }: CatalogWatermarkSettings,
  findCopy: (source: string) => Promise<string>,
): Promise<SnapshotProduct> {
  const copies = new Map<string, string>();
  const markPhoto = async (source = "") => {
    const copy = source && (copies.get(source) ?? (await findCopy(source)));
    if (source) copies.set(source, copy);
    return copy;
  };
  const markPart = async <Part extends PhotographedPart>(part: Part) => {
    const image = await markPhoto(part.image);
    return { ...part, image, images: await mapWithConcurrency(part.images ?? [], markPhoto, 1) };
  };
  const marked = await markPart(product);
  return {
    ...marked,
    variants: await mapWithConcurrency(product.variants ?? [], markPart, 1),
    addons: await mapWithConcurrency(product.addons ?? [], markPart, 1),
    thumbnail: marked.image || marked.images[0] || "",
    // The catalog is public, so it only names the original photos if the store sends those to Google.
    catalogOriginalImages: merchantEnabled
      ? []
      : [...copies].map(([originalUrl, imageUrl]) => ({ imageUrl, originalUrl })),
  };
}
