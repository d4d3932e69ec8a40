import { type CatalogQrSettings, isCatalogQrSettingsNewer } from "../../catalog/qrPoster/posterSettings";
import { accountDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { backendDb } from "../../core/backend/backendDb";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import { updateStoreInState } from "../actions/record";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";

/**
 * How the poster with the catalog's code looks. It can be printed without a network too: then only the device knows, and sends
 * it later. What another device has changed since then stays.
 */
export async function persistCatalogQrSettings(
  settings: Partial<CatalogQrSettings>,
): Promise<{ cloudSynced: boolean }> {
  const storeId = getActiveStoreId(useSession.getState());
  if (!storeId) return { cloudSynced: false };
  const show = (catalogQrSettings: unknown) =>
    updateStoreInState(storeId, (store) => ({ ...store, catalogQrSettings }));
  const catalogQrSettings = { ...settings, updatedAt: settings.updatedAt || new Date().toISOString() };
  show(catalogQrSettings);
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
    if (kept !== catalogQrSettings) show(kept);
    return { cloudSynced: true };
  } catch {
    return { cloudSynced: false };
  }
}
