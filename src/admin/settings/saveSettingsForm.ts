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
  /** All of the account. */
  stores: readonly StoreRecord[];
  /** The record's new fields, for whoever shows the store. */
  onStoreSaved: (storeId: string, changes: Fields) => void;
  republishCatalog: RepublishCatalog;
  onDevicePreferencesChange: (preferences: DevicePreferences) => void;
  /** The catalog has a colour of its own, which may follow. */
  offerColorForCatalog: (appColor: string, catalogColor: string) => void;
  showNotification: ShowNotification;
  /** Of the settings, where the person has to mend something. */
  showSettingsSection: (sectionId: string) => void;
}

interface EditedSettings {
  storeId: string;
  /** As it stood when the first of these changes was made. */
  baseline: StoreSettingsForm;
  form: StoreSettingsForm;
  /** For changes that aren't the form's. Where it fails, nothing else is saved. */
  saveFirst?: () => Promise<unknown>;
}

/** Saves what was changed, and says how it went. False when something is still to be saved. */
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
  // A colour that is only half typed would be kept as black.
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
    // It broke off among the products. The next try would find nothing new to tell buyers.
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

/** The settings are saved by now, whatever comes of the catalog, whose own page says when it is behind. */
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
  /** As the cloud had it. */
  before: StoreRecord;
  changes: Fields;
}

/**
 * Onto the record as the cloud has it now: a form can stay open for hours, and what others set meanwhile must hold. In a
 * transaction, so that of two devices that save at once neither undoes the other.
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

/** The cloud's own words are English, and for programs. */
function describeFailure(error: unknown, restaurantMode: boolean): string {
  const what = restaurantMode ? "No se pudo guardar el restaurante" : "No se pudo guardar la tienda";
  if (isPermissionDeniedError(error)) return `${what}: este perfil no tiene permiso.`;
  const isFromCloud = typeof error === "object" && error !== null && "code" in error;
  const isRefusedPicture = isFromCloud && error.code === "storage/unauthorized";
  return isFromCloud && !isRefusedPicture ? what : getStoreMediaUploadErrorMessage(error, what);
}
