import { FieldPath } from "firebase/firestore";
import { accountDoc } from "../../core/backend/accountPaths";
import { getCloudTime } from "../../core/backend/cloudTime";
import { transactNow } from "../../core/backend/writeNow";
import { isDeviceOnline } from "../../core/native/deviceNetwork";
import { sanitizeForCloudWrite } from "../../core/rules/cloudValues";
import { hasInlineProductImage } from "../../core/rules/inlineImages";
import { getUtf8ByteLength } from "../../core/rules/recordSize";
import { normalizeSearchText } from "../../core/rules/search";
import { asArray } from "../../core/rules/text";
import { runWithBusyIndicator } from "../../core/runtime/busyIndicator";
import { writeStored } from "../../core/runtime/deviceStorage";
import {
  type CatalogCategory,
  getCategoryNameById,
  normalizeCatalogCategories,
} from "../../goods/model/catalogCategories";
import { withoutUnits } from "../../goods/model/productCopy";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { getVariableTypesKey, normalizeVariableTypes } from "../editor/variableTypes";
import type { BackupShell } from "./backupShell";
import { getBackupTexts } from "./backupTexts";
import { placeProducts } from "./placeProducts";
import type { InventoryRestorePreview } from "./restorePreview";

/**
 * Adds the products that the store doesn't have, with or without their units. Returns false, after telling the person,
 * if it failed halfway. They can then confirm it again.
 */
export async function restoreInventoryBackup(
  shell: BackupShell,
  preview: InventoryRestorePreview,
  { withStock = true } = {},
): Promise<boolean> {
  const texts = getBackupTexts(shell.restaurantMode);
  const productsToRestore = withStock ? preview.productsToRestore : preview.productsToRestore.map(withoutUnits);
  try {
    // Without a network, the person would wait for answers that can't come.
    if (!isDeviceOnline()) throw new Error("inventory-backup-offline");
    const restored = await runWithBusyIndicator(texts.restoring, async () => {
      const categories = await restoreCategories(shell, preview.categories);
      await restoreVariableTypes(shell, preview.variableTypes);
      const products = productsToRestore.map((product) => moveToCategory(product, categories, shell));
      return restoreProducts(shell, products);
    });
    if (restored.length > 0) shell.onProductsRestored(restored);
    shell.showNotification(texts.restored(productsToRestore.length));
    return true;
  } catch (error) {
    console.warn("The copy of the inventory was not restored:", error);
    shell.showNotification(texts.restoreFailed, "error");
    return false;
  }
}

type NamedCategory = Pick<CatalogCategory, "id" | "name">;

/** Restores the categories, and returns each by the id that it has in the file. */
async function restoreCategories(
  { catalogCategories, createCategory }: BackupShell,
  categories: readonly CatalogCategory[],
): Promise<ReadonlyMap<string, NamedCategory>> {
  const known = new Map<string, NamedCategory>(
    normalizeCatalogCategories(catalogCategories).map((category) => [normalizeSearchText(category.name), category]),
  );
  const found = new Map<string, NamedCategory>();
  for (const { id, name } of categories) {
    const category = known.get(normalizeSearchText(name)) ?? (await createCategory?.(name));
    if (category?.id) found.set(id, category);
  }
  return found;
}

function moveToCategory(
  product: InventoryProduct,
  categories: ReadonlyMap<string, NamedCategory>,
  { catalogCategories }: BackupShell,
): InventoryProduct {
  if (!product.categoryId) return product;
  const category = categories.get(product.categoryId);
  const categoryId = category?.id ?? product.categoryId;
  const categoryName = product.categoryName || category?.name || getCategoryNameById(categoryId, catalogCategories);
  return { ...product, categoryId, categoryName };
}

/** Adds the types of variants. They are kept on the device even if the store's record can't be changed now. */
async function restoreVariableTypes(
  { storeId, variableTypes, saveVariableTypes }: BackupShell,
  restored: readonly string[],
): Promise<void> {
  if (restored.length === 0) return;
  const types = normalizeVariableTypes([...asArray(variableTypes), ...restored]);
  writeStored(getVariableTypesKey(storeId), JSON.stringify(types));
  await saveVariableTypes(types).catch(() => false);
}

/**
 * Returns the products as the cloud has them now. Products with photos inside the file are saved like new ones, which
 * uploads the photos.
 */
async function restoreProducts(shell: BackupShell, products: readonly InventoryProduct[]): Promise<InventoryProduct[]> {
  const { missing, present } = await placeProducts(shell, products);
  const ready = missing.filter((product) => !hasInlineProductImage(product));
  for (const slice of sliceForCloud(ready)) await addProducts(slice);
  for (const product of missing.filter(hasInlineProductImage)) {
    const createdAt = product.updatedAt ?? getCloudTime();
    const { queued } = await shell.queueInventoryProductSync({ mode: "create", product, createdAt, lotIdPrefix: "" });
    if (!queued) throw new Error("inventory-backup-product-not-queued");
  }
  return [...present, ...ready];
}

const PRODUCTS_AT_ONCE = 400;
/**
 * The cloud accepts five times as much in one request, but there are only seconds for each, and a shop's line may be
 * slow.
 */
const BYTES_AT_ONCE = 2_000_000;

function sliceForCloud(products: readonly InventoryProduct[]): InventoryProduct[][] {
  const slices: InventoryProduct[][] = [];
  let room = 0;
  for (const product of products) {
    const size = boundSentBytes(product);
    const slice = slices.at(-1);
    if (slice && slice.length < PRODUCTS_AT_ONCE && size <= room) slice.push(product);
    else {
      slices.push([product]);
      room = BYTES_AT_ONCE;
    }
    room -= size;
  }
  return slices;
}

/** The most bytes that the cloud's format adds to a value. For example, `5` is sent as `{"integerValue":"5"}`. */
const MOST_BYTES_AROUND_VALUE = 30;

/**
 * Returns the most bytes that sending a product can take. With a long stock history, that is several times its size in
 * the file.
 */
function boundSentBytes(product: InventoryProduct): number {
  let valueCount = 0;
  const text = JSON.stringify(product, (_name, value) => {
    valueCount++;
    return value;
  });
  return getUtf8ByteLength(text) + valueCount * MOST_BYTES_AROUND_VALUE;
}

/** Writes all of the products or none. It is a transaction, because a failed write must not reach the cloud later. */
async function addProducts(products: readonly InventoryProduct[]): Promise<void> {
  const [first] = products;
  if (!first) return;
  await transactNow(accountDoc("inventory", first.id), async (transaction) => {
    for (const { id, ...fields } of products) {
      const record = sanitizeForCloudWrite(fields);
      // Fields are replaced as a whole. If their contents were merged, each nested value would be sent with its path.
      const mergeFields = Object.keys(record).map((name) => new FieldPath(name));
      transaction.set(accountDoc("inventory", id), record, { mergeFields });
    }
  });
}
