import { isNativeFileSaveCancelled } from "../../core/native/fileErrors";
import { saveTextFileWithNativePicker } from "../../core/native/nativeFileDownloads";
import { quorviProductName } from "../../core/rules/codes";
import { asArray, firstText, removeAccents } from "../../core/rules/text";
import { type CatalogCategory, normalizeCatalogCategories } from "../../goods/model/catalogCategories";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { dropRecordStamps } from "../../local-first/recordStamps";
import { toIsoDateText } from "../../ui/controls/calendarDates";
import { normalizeVariableTypes } from "../editor/variableTypes";
import type { BackupShell } from "./backupShell";
import { getBackupTexts } from "./backupTexts";

export const BACKUP_TYPE = "quorvi_inventory_backup";

/** A copy of a store's inventory, to keep it or to move it to another store. Photos are stored as addresses. */
interface InventoryBackupFile {
  type: typeof BACKUP_TYPE;
  version: 1;
  app: string;
  imageMode: "references";
  storeId: string;
  storeName: string;
  /** The time in UTC. */
  exportedAt: string;
  productCount: number;
  inventorySchemaVersion: 2;
  categories: CatalogCategory[];
  variableTypes: string[];
  includes: string[];
  products: InventoryProduct[];
}

type ExportedStore = Pick<BackupShell, "storeId" | "storeName" | "catalogCategories" | "variableTypes">;

export function buildInventoryBackup(
  { storeId, storeName, catalogCategories, variableTypes }: ExportedStore,
  products: readonly InventoryProduct[],
  exportedAt: string,
): InventoryBackupFile {
  return {
    type: BACKUP_TYPE,
    version: 1,
    app: quorviProductName,
    imageMode: "references",
    storeId,
    storeName: storeName || quorviProductName,
    exportedAt,
    productCount: products.length,
    inventorySchemaVersion: 2,
    categories: normalizeCatalogCategories(catalogCategories),
    variableTypes: normalizeVariableTypes(asArray(variableTypes)),
    includes: [
      ...["products", "categories", "variants", "variableTypes", "addons", "photos", "barcodes"],
      "madeToOrderChecklist",
    ],
    products: products.map((product) => cleanBackupProduct(product, storeId)),
  };
}

/** Returns the product in a form that another device or another store can use. */
export function cleanBackupProduct(product: InventoryProduct, storeId: string): InventoryProduct {
  const { localFirst, ...fields } = dropRecordStamps(product);
  const { variants, addons } = fields;
  return {
    ...cleanPhotos(fields),
    storeId,
    ...(variants && { variants: variants.map(cleanPhotos) }),
    ...(addons && { addons: addons.map(cleanPhotos) }),
  };
}

interface PhotoHolder {
  image?: string;
  images?: string[];
}

/** Lists the photos, except those with a temporary address that only works until the page is closed. */
export function listLastingPhotos({ image, images }: PhotoHolder): string[] {
  const photos = (images?.length ? images : [image ?? ""]).map((photo) => photo.trim());
  return photos.filter((photo) => photo && !photo.startsWith("blob:"));
}

/**
 * Leaves products without a list of photos unchanged. Their photos are known by their files, and an empty list would
 * say that somebody had removed them.
 */
function cleanPhotos<Holder extends PhotoHolder>(holder: Holder): Holder {
  if (!holder.images && !holder.image) return holder;
  const images = listLastingPhotos(holder);
  return { ...holder, images, image: images[0] ?? "" };
}

const MAX_SLUG_LENGTH = 42;

/** Builds the file's name, in which "Café Luna" becomes "Cafe-Luna". */
export function nameInventoryBackup(
  { storeName, storeId, restaurantMode }: Pick<BackupShell, "storeName" | "storeId" | "restaurantMode">,
  exportedAt: Date,
): string {
  const { fileKind, unnamedStore } = getBackupTexts(restaurantMode);
  const slug = removeAccents(firstText(storeName, storeId))
    .replace(/[^a-z0-9]+/gi, "-")
    .replace(/^-|-$/g, "")
    .slice(0, MAX_SLUG_LENGTH);
  return `quorvi-${fileKind}-${slug || unnamedStore}-${toIsoDateText(exportedAt)}.json`;
}

export async function exportInventoryBackup(shell: BackupShell): Promise<void> {
  const texts = getBackupTexts(shell.restaurantMode);
  const products = await readWholeInventory(shell);
  if (!products) return;
  const now = new Date();
  const filename = nameInventoryBackup(shell, now);
  try {
    const { saved } = await saveTextFileWithNativePicker({
      filename,
      content: JSON.stringify(buildInventoryBackup(shell, products, now.toISOString()), null, 2),
      mimeType: "application/json;charset=utf-8",
      notificationTitle: texts.savedTitle,
      notificationBody: `${filename} quedo guardado en tu dispositivo.`,
    });
    if (!saved) throw new Error("inventory-backup-not-saved");
    shell.showNotification(
      `Copia de seguridad generada (${products.length} ${texts.products} con referencias de imagen).`,
    );
  } catch (error) {
    if (isNativeFileSaveCancelled(error)) shell.showNotification("Guardado cancelado.", "info");
    else shell.showNotification(texts.saveFailed, "error");
  }
}

/**
 * Returns null, after telling the person, while the device has only some of the products. The others would be missing
 * in a copy, or be restored a second time.
 */
export async function readWholeInventory(shell: BackupShell): Promise<readonly InventoryProduct[] | null> {
  try {
    return await shell.readAllProducts();
  } catch {
    shell.showNotification(getBackupTexts(shell.restaurantMode).incomplete, "error");
    return null;
  }
}
