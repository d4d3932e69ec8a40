import { wantsAllWholesale } from "../../catalog/settings/catalogWholesaleSettings";
import { type ProductShelf, sellAllWholesale } from "../../catalog/settings/sellAllWholesale";
import { accountDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { backendDb } from "../../core/backend/backendDb";
import { isPermissionDeniedError } from "../../core/backend/cloudErrors";
import { getCloudTime } from "../../core/backend/cloudTime";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import { findOwnDirectoryEntry, openDirectoryEntry } from "../../core/backend/directoryEntry";
import { getStoreMediaUploadErrorMessage } from "../../core/backend/storeMedia";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { type Fields, sanitizeForCloudWrite } from "../../core/rules/cloudValues";
import { normalizeHexColor } from "../../core/rules/colours";
import { hasSameContent } from "../../core/rules/fingerprint";
import { layChanges } from "../../store-settings/layChanges";
import type { ShowNotification } from "../../ui/feedback/notification";
import { findPublicChange, findSwitchedCatalog, type RepublishCatalog } from "./publicChanges";
import { findSettingsFault } from "./settingsChecks";
import { uploadStoreSettingsMedia } from "./settingsMedia";
import { showPublication } from "./shownPublication";
import {
  type DevicePreferences,
  getDevicePreferences,
  isRestaurantForm,
  readStoreSettings,
  type StoreSettingsForm,
  writeStoreSettings,
} from "./storeSettingsForm";

export interface SettingsServices extends ProductShelf {
  /** All stores of the account. */
  stores: readonly StoreRecord[];
  /** Receives the changed fields of the store's record. */
  onStoreSaved: (storeId: string, changes: Fields) => void;
  republishCatalog: RepublishCatalog;
  onDevicePreferencesChange: (preferences: DevicePreferences) => void;
  /** Offers to use a new colour of the application in the catalog, which has its own. */
  offerColorForCatalog: (appColor: string, catalogColor: string) => void;
  showNotification: ShowNotification;
  /** Opens the section where the person has to correct something. */
  showSettingsSection: (sectionId: string) => void;
}

interface EditedSettings {
  storeId: string;
  /** The form as it was before the first of these changes. */
  baseline: StoreSettingsForm;
  form: StoreSettingsForm;
  /** Saves changes that aren't part of the form. When it fails, nothing else is saved. */
  saveFirst?: () => Promise<unknown>;
}

/** Saves the changes and tells the person how it went. Resolves to false when something still has to be saved. */
export async function saveSettingsForm(edited: EditedSettings, services: SettingsServices): Promise<boolean> {
  const { storeId, baseline, form } = edited;
  const { showNotification } = services;
  const restaurantMode = isRestaurantForm(form);
  const found = findSettingsFault({ form, storeId, restaurantMode, stores: services.stores });
  if (found) {
    showNotification(found.fault, "error");
    if (found.sectionId) services.showSettingsSection(found.sectionId);
    return false;
  }
  if (edited.saveFirst) {
    try {
      await edited.saveFirst();
    } catch (error) {
      showNotification((error as Error).message, "error");
      return false;
    }
    if (hasSameContent(form, baseline)) return true;
  }

  const device = getDevicePreferences(form);
  // A colour that isn't typed completely would be saved as black.
  device.primaryColor = normalizeHexColor(device.primaryColor) || baseline.primaryColor;
  const isForDeviceOnly = hasSameContent({ ...form, ...getDevicePreferences(baseline) }, baseline);
  const texts = restaurantMode ? restaurantTexts : shopTexts;
  let saved: SavedStore | undefined;
  try {
    if (!isForDeviceOnly) {
      const soldWholesale = wantsAllWholesale(form) ? await services.readProducts(storeId) : [];
      const sent = await uploadStoreSettingsMedia(form, storeId);
      saved = await writeToCloud({ ...edited, form: sent });
      services.onStoreSaved(storeId, saved.changes);
      await sellAllWholesale(soldWholesale, services);
    }
  } catch (error) {
    // The settings are saved, but changing the products failed. Buyers are informed now, because the next attempt would
    // find no changed settings.
    if (saved) await tellBuyers(storeId, saved, services, texts);
    showNotification(describeFailure(error, restaurantMode), "error");
    return false;
  }
  if (!hasSameContent(device, getDevicePreferences(baseline))) services.onDevicePreferencesChange(device);
  if (saved) await tellBuyers(storeId, saved, services, texts);
  else showNotification("Preferencias locales guardadas");
  if (device.primaryColor !== baseline.primaryColor) {
    services.offerColorForCatalog(device.primaryColor, form.catalogAccentColor);
  }
  return true;
}

/**
 * Publishes the catalog if the saved settings require it. A failure doesn't undo them, and the catalog's own page shows
 * when it is outdated.
 */
async function tellBuyers(
  storeId: string,
  { before, changes }: SavedStore,
  { republishCatalog, showNotification }: SettingsServices,
  texts: typeof shopTexts,
): Promise<void> {
  const saved = { ...before, ...changes };
  const patch = findSwitchedCatalog(before, saved) ?? findPublicChange(before, saved);
  if (!patch) return showNotification(texts.saved);
  const label = patch.publicSlug ? "Actualizando enlaces del catálogo..." : "Actualizando catálogo público...";
  try {
    const { published, reason } = await showPublication(label, (onProgress) =>
      republishCatalog(storeId, patch, onProgress),
    );
    if (reason === "inventory_loading") showNotification(texts.inventoryLoading, "error");
    else showNotification(published ? texts.published : texts.saved);
  } catch (error) {
    showNotification(`${texts.saved}. ${(error as Error).message}`, "error");
  }
}

const shopTexts = {
  saved: "Tienda actualizada",
  published: "Tienda actualizada. Catálogo público actualizado.",
  inventoryLoading: "Nombre guardado, pero espera a que cargue el inventario para republicar los links publicos.",
};

const restaurantTexts: typeof shopTexts = {
  saved: "Restaurante actualizado",
  published: "Restaurante actualizado. Menú digital republicado.",
  inventoryLoading: "Nombre guardado, pero espera a que cargue el menú para republicar sus enlaces.",
};

interface SavedStore {
  /** The store's record in the cloud before the change. */
  before: StoreRecord;
  changes: Fields;
}

/**
 * Writes the changes to the current record in the cloud. A form can stay open for hours, and what others have changed
 * meanwhile must remain. The transaction ensures that two devices that save at the same time don't undo each other's
 * changes.
 */
function writeToCloud({ storeId, baseline, form }: EditedSettings): Promise<SavedStore> {
  const place = accountDoc("stores", storeId);
  const entry = findOwnDirectoryEntry();
  return awaitCloudWrite(() =>
    runCloudTransaction(backendDb, async (transaction) => {
      const before = { ...(await transaction.get(place)).data(), id: storeId };
      const directory = entry && (await openDirectoryEntry(transaction, entry));
      const settings = layChanges(form, baseline, readStoreSettings(before, getDevicePreferences(form)));
      const written = { ...writeStoreSettings(settings, before), updatedAt: getCloudTime() };
      const changes = sanitizeForCloudWrite(written);
      transaction.update(place, changes);
      directory?.noteStores([{ ...before, ...changes }]);
      return { before, changes };
    }),
  );
}

/** Describes a failure. Messages of the cloud aren't shown, because they are in English and meant for programs. */
function describeFailure(error: unknown, restaurantMode: boolean): string {
  const what = restaurantMode ? "No se pudo guardar el restaurante" : "No se pudo guardar la tienda";
  if (isPermissionDeniedError(error)) return `${what}: este perfil no tiene permiso.`;
  const isFromCloud = typeof error === "object" && error !== null && "code" in error;
  const isRefusedPicture = isFromCloud && error.code === "storage/unauthorized";
  return isFromCloud && !isRefusedPicture ? what : getStoreMediaUploadErrorMessage(error, what);
}
