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

/** All that a store has, to be kept, or taken to another one. Photos are there by their addresses. */
interface InventoryBackupFile {
  type: typeof BACKUP_TYPE;
  version: 1;
  app: string;
  imageMode: "references";
  storeId: string;
  storeName: string;
  /** In UTC. */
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

/** The product as another device, or another store, can use it. */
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

/** What the browser has only lent the page an address for is gone with the page. */
export function listLastingPhotos({ image, images }: PhotoHolder): string[] {
  const photos = (images?.length ? images : [image ?? ""]).map((photo) => photo.trim());
  return photos.filter((photo) => photo && !photo.startsWith("blob:"));
}

/** Without a list, the photos are those whose files are noted: an empty one would say that somebody took them away. */
function cleanPhotos<Holder extends PhotoHolder>(holder: Holder): Holder {
  if (!holder.images && !holder.image) return holder;
  const images = listLastingPhotos(holder);
  return { ...holder, images, image: images[0] ?? "" };
}

const MAX_SLUG_LENGTH = 42;

/** "Café Luna" becomes "Cafe-Luna". */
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

/** Null, after saying so, while the device has only some of the products: the others would be missing, or come in twice. */
export async function readWholeInventory(shell: BackupShell): Promise<readonly InventoryProduct[] | null> {
  try {
    return await shell.readAllProducts();
  } catch {
    shell.showNotification(getBackupTexts(shell.restaurantMode).incomplete, "error");
    return null;
  }
}
