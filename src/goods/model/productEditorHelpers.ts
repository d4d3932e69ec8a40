import { isStoreMediaDataUrl } from "../../core/rules/inlineImages";
import { toNumber } from "../../core/rules/recordAmounts";
import { MAX_RECORD_BYTES, measureRecordBytes } from "../../core/rules/recordSize";
import { createSearchMatcher, normalizeSearchText } from "../../core/rules/search";
import { firstText, toText } from "../../core/rules/text";
import { searchInventoryItems } from "./inventoryList";
import { isRegularProductItem } from "./itemKinds";
import { listPhotos } from "./productPhotos";
import type { InventoryProduct, ProductAddon } from "./productRecord";

/** The addresses of a product's photos, each once. */
export function getProductImageList(product: Pick<InventoryProduct, "image" | "images">): string[] {
  const photos = listPhotos(product).map((photo) => photo.trim());
  return [...new Set(photos.filter(Boolean))];
}

const spanishNames = new Intl.Collator("es", { sensitivity: "base" });

/** The products whose photos another one can take over. */
export function listPhotoSourceProducts(
  products: readonly InventoryProduct[],
  query: string,
  { excludeProductId = "" } = {},
): InventoryProduct[] {
  return searchInventoryItems(products, query)
    .filter((product) => isRegularProductItem(product) && product.id.trim() !== excludeProductId.trim())
    .filter((product) => getProductImageList(product).length > 0)
    .sort((one, other) => spanishNames.compare(one.name, other.name));
}

/** The products whose extras another one can take over, by their own texts or those of their extras. */
export function listAddonSourceProducts(
  products: readonly InventoryProduct[],
  query: string,
  { excludeProductId = "" } = {},
): InventoryProduct[] {
  const found = new Set(searchInventoryItems(products, query));
  const matches = createSearchMatcher(query);
  const isFound = ({ name, customDescription, description, helpText }: DescribedAddon) =>
    [name, customDescription, description, helpText].some((text) => text && matches(text));
  return products
    .filter((product) => isRegularProductItem(product) && product.id.trim() !== excludeProductId.trim())
    .filter(({ addons = [] }) => addons.some(({ name }) => toText(name).trim()))
    .filter((product) => found.has(product) || product.addons?.some(isFound))
    .sort((one, other) => spanishNames.compare(one.name, other.name));
}

/** An extra with all that a buyer is told or asked of it. */
interface DescribedAddon extends ProductAddon {
  customDescription?: string;
  description?: string;
  helpText?: string;
  requiresDescription?: boolean;
  minValue?: number | string;
  maxValue?: number | string;
}

/** Two extras with the same signature are the same, whatever their ids. */
export function getAddonSignature(addon: DescribedAddon): string {
  const { name, type = "fixed", cost, capital, price, requiresDescription, minValue, maxValue } = addon;
  const description = firstText(addon.customDescription, addon.description, addon.helpText);
  return [
    normalizeSearchText(name),
    normalizeSearchText(type),
    toNumber(cost ?? capital),
    toNumber(price),
    normalizeSearchText(description),
    requiresDescription === true ? "description" : "",
    toNumber(minValue),
    toNumber(maxValue),
  ].join("|");
}

/**
 * Puts an edited record over the one with its id, or at the end of the list. What the edit doesn't know of stays with the
 * record.
 */
export function upsertRecordById<Item extends { id?: string }>(
  records: readonly Item[],
  record: Item,
  readId: (record: Item) => string | undefined = ({ id }) => id,
): Item[] {
  const id = readId(record);
  const isKnown = Boolean(id) && records.some((other) => readId(other) === id);
  return isKnown
    ? records.map((other) => (readId(other) === id ? { ...other, ...record } : other))
    : [...records, record];
}

interface AddonImport {
  currentAddons: readonly DescribedAddon[];
  sourceAddons: readonly DescribedAddon[];
  makeId: () => string;
  maxImages?: number;
}

/** Takes over the extras of another product that this one doesn't have yet. */
export function mergeImportedAddons({ currentAddons, sourceAddons, makeId, maxImages }: AddonImport) {
  const known = new Set(currentAddons.map(getAddonSignature));
  const added = sourceAddons.flatMap((addon): DescribedAddon[] => {
    const signature = getAddonSignature(addon);
    if (!toText(addon.name).trim() || known.has(signature)) return [];
    known.add(signature);
    const images = listPhotos(addon).slice(0, maxImages);
    return [{ ...addon, id: makeId(), images, image: images[0] ?? "" }];
  });
  return {
    addons: [...currentAddons, ...added],
    addedCount: added.length,
    skippedCount: sourceAddons.length - added.length,
  };
}

export function isInventoryDocumentTooLarge(record: object): boolean {
  return measureRecordBytes(record) > MAX_RECORD_BYTES;
}

/** Photos that wait for their upload lie in the record as text, and reach the cloud as addresses. */
export function omitWaitingPhotos(record: object): object {
  return JSON.parse(JSON.stringify(record, (_name, value) => (isStoreMediaDataUrl(value) ? "" : value)));
}
