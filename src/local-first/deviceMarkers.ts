import { getLocalDbRecord, putLocalDbRecord } from "./localDatabase";
import { LOCAL_FIRST_DB_VERSION } from "./localDatabaseSchema";

/** Notes about the device itself: with which form of the database and which version of Quorvi it last worked. */
export async function ensureLocalSchemaMarker(): Promise<{ migrated: boolean; schemaVersion: number }> {
  const marker = await getLocalDbRecord("appMeta", "schema");
  const storedVersion = Number(marker?.schemaVersion) || 0;
  if (storedVersion >= LOCAL_FIRST_DB_VERSION) return { migrated: false, schemaVersion: storedVersion };
  const schemaVersion = LOCAL_FIRST_DB_VERSION;
  await putLocalDbRecord("appMeta", { key: "schema", schemaVersion, migratedAtLocal: new Date().toISOString() });
  return { migrated: true, schemaVersion };
}

interface AppVersionChange {
  changed: boolean;
  previousVersion: string;
  currentVersion: string;
}

export async function recordLocalAppVersion(version: string): Promise<AppVersionChange> {
  const currentVersion = version.trim();
  if (!currentVersion) return { changed: false, previousVersion: "", currentVersion };
  const marker = await getLocalDbRecord<{ version?: string }>("appMeta", "app-version");
  const previousVersion = marker?.version ?? "";
  const updatedAtLocal = new Date().toISOString();
  await putLocalDbRecord("appMeta", { key: "app-version", version: currentVersion, updatedAtLocal });
  return { changed: previousVersion !== "" && previousVersion !== currentVersion, previousVersion, currentVersion };
}
