import { isValidDocumentId, toFields } from "../../core/rules/cloudValues";
import { generateShortId, getStoreCopyId } from "../../core/rules/codes";
import { normalizeSearchText } from "../../core/rules/search";
import { asArray, sanitizePlainText, toText } from "../../core/rules/text";
import { type CatalogCategory, normalizeCatalogCategories } from "../../goods/model/catalogCategories";
import { isComponentGroupItem } from "../../goods/model/itemKinds";
import { PHOTO_LIMITS } from "../../goods/model/photoLimits";
import { isInventoryDocumentTooLarge, omitWaitingPhotos } from "../../goods/model/productEditorHelpers";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { getBackupTexts } from "./backupTexts";
import { BACKUP_TYPE, cleanBackupProduct, listLastingPhotos } from "./inventoryBackup";
import { readStoredProduct } from "./productShape";
import { createRecipeLinks } from "./restoredRecipes";

/** Notes where a product comes from. */
interface RestoredProduct extends InventoryProduct {
  restoredAt: string;
  restoredFromBackup: true;
}

/** What a file would add to a store, before anything is written. */
export interface InventoryRestorePreview {
  fileName: string;
  /** With a name; those that the store has already, too. */
  productCount: number;
  /** Under the ids that they will have. Confirmed again after a failure, they are still the same products. */
  productsToRestore: readonly RestoredProduct[];
  skippedExistingCount: number;
  /** Those without a name, or heavier than the cloud takes. */
  errorCount: number;
  categories: readonly CatalogCategory[];
  variableTypes: readonly string[];
}

/** More than any store has: all of them lie in the store's one record. */
const MAX_NAMES = 500;
const MAX_TYPE_LENGTH = 80;

interface RestoredStore {
  storeId: string;
  products: readonly InventoryProduct[];
}

/** Throws with a code of `getInventoryBackupErrorMessage`, or for a text that isn't a file of ours at all. */
export function buildInventoryRestorePreview(
  text: string,
  fileName: string,
  store: RestoredStore,
): InventoryRestorePreview {
  const content = toFields(JSON.parse(text));
  const stored = asArray(content.products);
  if (content.type !== BACKUP_TYPE || stored.length === 0) throw new Error("inventory-backup-invalid-type");
  const read = stored.map(readStoredProduct).filter((product) => product !== undefined);
  if (read.some((product) => listLastingPhotos(product).length > PHOTO_LIMITS.product)) {
    throw new Error("inventory-backup-photo-limit");
  }
  const usable = read.filter(isUsable);
  if (usable.length === 0) throw new Error("inventory-backup-empty-products");

  const findMatch = createMatcher(store);
  const recipes = createRecipeLinks();
  const added: InventoryProduct[] = [];
  for (const product of usable) {
    const id = toText(product.id).trim();
    const match = findMatch(product);
    // Of two with one id, recipes mean the first.
    const isKnown = recipes.hasId(id);
    const targetId = match?.id ?? (isFreeId(id) && !isKnown ? id : generateShortId());
    if (id && !isKnown) recipes.link({ ...product, id }, targetId, match);
    if (!match) added.push({ ...product, id: targetId });
  }
  const restoredAt = new Date().toISOString();
  return {
    fileName,
    productCount: usable.length,
    productsToRestore: added.map((product) => ({
      ...recipes.relink(cleanBackupProduct(product, store.storeId)),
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

/** The cloud keeps names between two low lines for itself. */
const isFreeId = (id: string) => isValidDocumentId(id) && id.length <= MAX_ID_LENGTH && !/^__.*__$/.test(id);

/**
 * The product of the store that one of the file is, by its id, also where it has come from another store before, or else by
 * its name. A dish isn't the group of supplies that is called the same.
 */
function createMatcher({ storeId, products }: RestoredStore) {
  const byId = new Map(products.map((product) => [product.id, product]));
  const getNameKey = (product: InventoryProduct) => {
    const name = normalizeSearchText(product.name);
    return name && `${isComponentGroupItem(product)}:${name}`;
  };
  const byName = new Map(products.map((product) => [getNameKey(product), product]));
  byName.delete("");
  return (product: InventoryProduct): InventoryProduct | undefined => {
    const id = toText(product.id).trim();
    return byId.get(id) ?? byId.get(getStoreCopyId(storeId, id)) ?? byName.get(getNameKey(product));
  };
}

/** Empty for any other error. */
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
