import { toFields, toStableFingerprintValue } from "../../core/rules/cloudValues";
import { fingerprintWithList } from "../../core/rules/fingerprint";
import { canSellWithoutStock } from "../../core/rules/productCodes";
import { asArray, compareTexts, toText } from "../../core/rules/text";
import { rememberLast } from "../../core/runtime/rememberLast";
import { rememberPerRecord } from "../../core/runtime/rememberPerRecord";
import {
  filterInSlices,
  finishInSlices,
  mapInSlices,
  type SlicedWork,
  sortInSlices,
  workAtOnce,
} from "../../core/runtime/slices";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { isPublicProduct } from "../../goods/model/publicProduct";
import { hidePromotionCodes } from "../../pos/promotions/hiddenCodes";
import { getCatalogProductKey } from "../publicProducts";
import type { PublicationInput } from "../publish/publication";
import { rankProducts } from "../salesRanking";
import { createCategoryFinder, describeCatalog, readCatalogSource } from "./buildSnapshot";
import { createProductPreparer } from "./offeredProducts";
import { type CatalogTraits, mapSnapshotProduct } from "./snapshotProducts";
import type { PublicCatalogSnapshot, SnapshotProduct } from "./snapshotRecord";

/**
 * A catalog's signature shows whether buyers see what the store has now: the one of the last publication is compared
 * with that of the present records. It is the fingerprint of the snapshot, without what changes at every build. Instead
 * of the exact stock it contains only whether there is any, so that a sale changes it only when it takes the last unit.
 * Devices compare each other's signatures, so the signed text must not depend on the device, its language or the order
 * of its records.
 */
const CURRENT_FORM = "catalog-v4";
/** Marks the signature of a paused catalog. Its other parts are the same as for the open one. */
const PAUSED = "paused";

export const isSignedAsPaused = (signature: string): boolean => signature.split(":").includes(PAUSED);

/** Returns the signature that the same catalog has when it is paused or open. */
export function signPause(signature: string, isPaused: boolean): string {
  const parts = signature.split(":").filter((part) => part !== PAUSED);
  return [...parts, ...(isPaused ? [PAUSED] : [])].join(":");
}

export function isCurrentCatalogSignature(signature: unknown): boolean {
  return toText(signature).trim().startsWith(`${CURRENT_FORM}:`);
}

export function computeSnapshotSignature({ products, ...catalog }: PublicCatalogSnapshot): string {
  const texts = asArray(products).map((product) => ({ ...writeProduct(product), rank: product.metaCatalogRank }));
  return workAtOnce(signCatalog(catalog, texts));
}

/**
 * Returns the signature of the snapshot that a publication would build now. Discount codes are hidden in it too, since
 * buyers can read it, and could try out codes with it quickly.
 */
export async function signPresentCatalog(
  input: PublicationInput,
  finish: (work: SlicedWork<string>) => Promise<string> = finishInSlices,
): Promise<string> {
  return finish(signInSlices({ ...input, store: await hidePromotionCodes(input.store) }));
}

function* signInSlices(input: PublicationInput): SlicedWork<string> {
  const source = readCatalogSource(input);
  const products = yield* filterInSlices(source.items, isPublicProduct);
  const ranks = yield* rankProducts(products, input);
  const prepareProduct = createProductPreparer(source);
  const names = source.categories.map(({ id, name, slug }) => ({ id, name, slug }));
  const write = getProductWriter({ categories: JSON.stringify(names), hasOnlineStore: source.hasOnlineStore });
  const texts = yield* mapInSlices(products, (product) => ({
    ...write(prepareProduct(product)),
    rank: ranks.get(getCatalogProductKey(product)),
  }));
  return yield* signCatalog(describeCatalog(source, texts), texts);
}

/**
 * Remembers the text of each product as long as its record and the categories' names stay the same, so that a changed
 * price only rewrites one. Products that are made of components or cooked are new records each time, because their
 * stock depends on others.
 */
const getProductWriter = rememberLast(({ categories, hasOnlineStore }: WriterInputs) => {
  const traits = { findCategory: createCategoryFinder(JSON.parse(categories)), hasOnlineStore };
  return rememberPerRecord((product: InventoryProduct) => writeProduct(mapSnapshotProduct(product, traits)));
});

interface WriterInputs extends Pick<CatalogTraits, "hasOnlineStore"> {
  categories: string;
}

interface ProductText {
  id: string;
  categoryId?: string;
  /** The text is kept in two parts around the rank, which changes whenever another product sells better. */
  beforeRank: string;
  afterRank: string;
}

interface RankedProductText extends ProductText {
  rank: number | undefined;
}

const RANK = '"metaCatalogRank":';

function writeProduct(product: SnapshotProduct): ProductText {
  const { id, categoryId, stock, variants, ...fields } = product;
  const signed = {
    ...fields,
    id,
    categoryId,
    metaCatalogRank: 0,
    publicStockState: getSignatureStockState(product, stock),
    variants: asArray(variants).map(({ stock: variantStock, ...variant }) => ({
      ...variant,
      publicStockState: getSignatureStockState(product, variantStock),
    })),
  };
  const [beforeRank = "", afterRank = ""] = JSON.stringify(toStableFingerprintValue(signed)).split(`${RANK}0,`);
  return { id: toText(id), categoryId, beforeRank, afterRank };
}

function getSignatureStockState(product: SnapshotProduct, stock: unknown): "open" | "available" | "sold_out" {
  if (canSellWithoutStock(product)) return "open";
  return Number(stock) > 0 ? "available" : "sold_out";
}

function* signCatalog(
  catalog: Omit<PublicCatalogSnapshot, "products">,
  products: readonly RankedProductText[],
): SlicedWork<string> {
  const { snapshotVersion, generatedAt, publishedAt, cache, ...content } = catalog;
  const isPaused = toFields(content.settings).catalogPaused === true;
  const settings = isPaused ? { ...content.settings, catalogPaused: false } : content.settings;
  const categories = asArray(content.categories).toSorted((one, other) => compareTexts(one.id, other.id));
  const sorted = yield* sortInSlices(products, compareProducts);
  const items = yield* mapInSlices(
    sorted,
    ({ beforeRank, rank, afterRank }) => beforeRank + (rank ? `${RANK}${rank},` : "") + afterRank,
  );
  const payload = toFields(toStableFingerprintValue({ ...content, settings, categories }));
  return signPause(yield* fingerprintWithList(payload, { name: "products", items, prefix: CURRENT_FORM }), isPaused);
}

/** Compares by character codes, because the sorting rules for languages differ between browsers. */
function compareProducts(one: ProductText, other: ProductText): number {
  return (
    compareTexts(one.id, other.id) || compareTexts(one.beforeRank + one.afterRank, other.beforeRank + other.afterRank)
  );
}
