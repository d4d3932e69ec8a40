import { isValidDocumentId, toFields } from "../../core/rules/cloudValues";
import { generateShortId } from "../../core/rules/codes";
import { getStoreCopyId, getWholeStoreCopyId } from "../../core/rules/recordIds";
import { normalizeSearchText } from "../../core/rules/search";
import { asArray, sanitizePlainText, toText } from "../../core/rules/text";
import { type CatalogCategory, normalizeCatalogCategories } from "../../goods/model/catalogCategories";
import { isComponentGroupItem } from "../../goods/model/itemKinds";
import { PHOTO_LIMITS } from "../../goods/model/photoLimits";
import { withoutSuppliers } from "../../goods/model/productCopy";
import { isInventoryDocumentTooLarge, omitWaitingPhotos } from "../../goods/model/productEditorHelpers";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { getBackupTexts } from "./backupTexts";
import { BACKUP_TYPE, cleanBackupProduct, listLastingPhotos } from "./inventoryBackup";
import { readStoredProduct } from "./productShape";
import { createRecipeLinks } from "./restoredRecipes";

/** A product with a note that it comes from a backup. */
interface RestoredProduct extends InventoryProduct {
  restoredAt: string;
  restoredFromBackup: true;
}

/** What a file would add to a store, before anything is written. */
export interface InventoryRestorePreview {
  fileName: string;
  /** The store whose inventory the file holds. Empty if it doesn't say so. */
  sourceStoreId: string;
  /** The number of usable products in the file, including those that the store already has. */
  productCount: number;
  /**
   * The new products with their final ids. If the person confirms again after a failure, they are still the same
   * products.
   */
  productsToRestore: readonly RestoredProduct[];
  skippedExistingCount: number;
  /** The number of products without a name, or too large for the cloud. */
  errorCount: number;
  categories: readonly CatalogCategory[];
  variableTypes: readonly string[];
}

/** More categories or types than any store has, since they are all kept in the store's one record. */
const MAX_NAMES = 500;
const MAX_TYPE_LENGTH = 80;

interface RestoredStore {
  storeId: string;
  products: readonly InventoryProduct[];
}

/**
 * Throws an error with a code that `getInventoryBackupErrorMessage` knows, or another one if the text isn't JSON at
 * all.
 */
export function buildInventoryRestorePreview(
  text: string,
  fileName: string,
  store: RestoredStore,
): InventoryRestorePreview {
  const content = toFields(JSON.parse(text));
  const sourceStoreId = toText(content.storeId);
  const stored = asArray(content.products);
  if (content.type !== BACKUP_TYPE || stored.length === 0) throw new Error("inventory-backup-invalid-type");
  const read = stored.map(readStoredProduct).filter((product) => product !== undefined);
  if (read.some((product) => listLastingPhotos(product).length > PHOTO_LIMITS.product)) {
    throw new Error("inventory-backup-photo-limit");
  }
  const usable = read.filter(isUsable);
  if (usable.length === 0) throw new Error("inventory-backup-empty-products");

  const findMatch = createMatcher(store, usable);
  const recipes = createRecipeLinks();
  const added: InventoryProduct[] = [];
  for (const product of usable) {
    const id = toText(product.id).trim();
    const match = findMatch(product);
    // If two products have the same id, recipes refer to the first.
    const isKnown = recipes.hasId(id);
    const targetId = match?.id ?? (isFreeId(id) && !isKnown ? id : generateShortId());
    if (id && !isKnown) recipes.link({ ...product, id }, targetId, match);
    if (!match) added.push({ ...product, id: targetId });
  }
  const restoredAt = new Date().toISOString();
  const isOwn = !sourceStoreId || sourceStoreId === store.storeId;
  return {
    fileName,
    sourceStoreId,
    productCount: usable.length,
    productsToRestore: added.map((product) => ({
      ...recipes.relink(cleanBackupProduct(isOwn ? product : withoutSuppliers(product), store.storeId)),
      ...({ restoredAt, restoredFromBackup: true } as const),
    })),
    skippedExistingCount: usable.length - added.length,
    errorCount: stored.length - usable.length,
    categories: normalizeCatalogCategories(content.categories ?? content.catalogCategories).slice(0, MAX_NAMES),
    variableTypes: asArray(content.variableTypes)
      .map((type) => sanitizePlainText(type, MAX_TYPE_LENGTH))
      .filter(Boolean)
      .slice(0, MAX_NAMES),
  };
}

const isUsable = (product: InventoryProduct) =>
  toText(product.name).trim() !== "" && !isInventoryDocumentTooLarge(omitWaitingPhotos(product));

const MAX_ID_LENGTH = 200;

/** The cloud reserves ids that begin and end with two underscores. */
const isFreeId = (id: string) => isValidDocumentId(id) && id.length <= MAX_ID_LENGTH && !/^__.*__$/.test(id);

/**
 * Finds the store's product that a product of the file stands for: by its id, by the id that it got if it came from
 * another store before, or else by its name. A dish never matches a component group of the same name.
 *
 * Names count as the same without accents and signs. So a product whose id is in the file stands for itself alone: after
 * half of a restoration, "Regla 30" would otherwise keep "Regla (30)" away.
 */
function createMatcher({ storeId, products }: RestoredStore, restored: readonly InventoryProduct[]) {
  const byId = new Map(products.map((product) => [product.id, product]));
  const findById = (product: InventoryProduct) => {
    const id = toText(product.id).trim();
    return byId.get(id) ?? byId.get(getStoreCopyId(storeId, id)) ?? byId.get(getWholeStoreCopyId(storeId, id));
  };
  const getNameKey = (product: InventoryProduct) => {
    const name = normalizeSearchText(product.name);
    return name && `${isComponentGroupItem(product)}:${name}`;
  };
  const known = new Set(restored.map(findById));
  const others = products.filter((product) => !known.has(product));
  const byName = new Map(others.map((product) => [getNameKey(product), product]));
  byName.delete("");
  return (product: InventoryProduct): InventoryProduct | undefined =>
    findById(product) ?? byName.get(getNameKey(product));
}

/** Returns an empty text for any other error. */
export function getInventoryBackupErrorMessage(error: unknown, restaurantMode: boolean): string {
  const texts = getBackupTexts(restaurantMode);
  const messages: Record<string, string> = {
    "inventory-backup-photo-limit": `La copia tiene ${texts.heavyProducts} con más de ${PHOTO_LIMITS.product} fotos.`,
    "inventory-backup-empty-products": `La copia no contiene ${texts.validProducts} para restaurar.`,
    "inventory-backup-invalid-type": `El archivo no parece ser una copia ${texts.ofInventory} de Quorvi.`,
  };
  const code = error instanceof Error ? error.message : "";
  return Object.hasOwn(messages, code) ? (messages[code] ?? "") : "";
}
