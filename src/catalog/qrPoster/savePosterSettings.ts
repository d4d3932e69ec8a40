import { accountDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { backendDb } from "../../core/backend/backendDb";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import { type CatalogQrSettings, isCatalogQrSettingsNewer } from "./posterSettings";

/** The functions of the application that are needed here. */
interface PosterShell {
  getActiveStoreId(): string;
  onStoreChanged(storeId: string, patch: { catalogQrSettings: unknown }): void;
}

export function createPosterSettingsSaver({ getActiveStoreId, onStoreChanged }: PosterShell) {
  /**
   * Saves the look of the poster. Without a network only the device has it, and sends it later. A newer change from
   * another device isn't overwritten.
   */
  return async function persistCatalogQrSettings(
    settings: Partial<CatalogQrSettings>,
  ): Promise<{ cloudSynced: boolean }> {
    const storeId = getActiveStoreId();
    if (!storeId) return { cloudSynced: false };
    const catalogQrSettings = { ...settings, updatedAt: settings.updatedAt || new Date().toISOString() };
    onStoreChanged(storeId, { catalogQrSettings });
    const place = accountDoc("stores", storeId);
    try {
      const kept = await awaitCloudWrite(() =>
        runCloudTransaction(backendDb, async (transaction) => {
          const present = (await transaction.get(place)).data()?.catalogQrSettings;
          if (isCatalogQrSettingsNewer(present, catalogQrSettings)) return present;
          transaction.update(place, { catalogQrSettings });
          return catalogQrSettings;
        }),
      );
      if (kept !== catalogQrSettings) onStoreChanged(storeId, { catalogQrSettings: kept });
      return { cloudSynced: true };
    } catch {
      return { cloudSynced: false };
    }
  };
}
