import { accountDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { backendDb } from "../../core/backend/backendDb";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import { type CatalogQrSettings, isCatalogQrSettingsNewer } from "./posterSettings";

/** What the application around it brings. */
interface PosterShell {
  getActiveStoreId(): string;
  onStoreChanged(storeId: string, patch: { catalogQrSettings: unknown }): void;
}

export function createPosterSettingsSaver({ getActiveStoreId, onStoreChanged }: PosterShell) {
  /**
   * How the poster with the catalog's code looks. It can be printed without a network too: then only the device knows, and
   * sends it later. What another device has changed since then stays.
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
