import { useEffect } from "react";
import { trackStoragePersistence } from "../../core/diagnostics/firestoreDebug/offlineTrackers";
import { requestPersistentNativeStorage, writeNativePreference } from "../../core/native/nativeStorage";
import { APP_VERSION } from "../../core/settings/buildInfo";
import { ensureLocalSchemaMarker, recordLocalAppVersion } from "../../local-first/deviceMarkers";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";

/** Sales wait on the device for the cloud: the system is asked to keep them when space runs out. */
export function useStoragePersistence(): void {
  const uid = useSession(({ authUser }) => authUser?.uid ?? "");
  const storeId = useSession(getActiveStoreId);
  useEffect(() => {
    if (uid && storeId) void askForPersistence();
  }, [uid, storeId]);
  useEffect(() => {
    void noteVersions().catch(() => {});
  }, []);
}

/** Notes the present versions, for a later one that may have to convert the stored records. */
async function noteVersions(): Promise<void> {
  await ensureLocalSchemaMarker();
  await recordLocalAppVersion(APP_VERSION);
}

async function askForPersistence(): Promise<void> {
  const { persisted, native } = await requestPersistentNativeStorage();
  trackStoragePersistence({ persisted });
  if (!native) return;
  const preferences = { "quorvi:runtime": "android_apk", "quorvi:storage-persisted": persisted ? "1" : "0" };
  for (const [key, value] of Object.entries(preferences)) await writeNativePreference(key, value).catch(() => {});
}
