import { getLocalDbRecord, putLocalDbRecord } from "./localDatabase";
import { stampRecord } from "./recordStamps";

/** Small values that a device keeps under a name of their own. */
export interface LocalSettingRecord {
  key: string;
  value: unknown;
}

export async function cacheLocalSetting(
  key: string,
  value: unknown,
  extraFields: object = {},
): Promise<LocalSettingRecord> {
  const name = key.trim();
  if (!name) throw new Error("local-first-setting-key-required");
  return putLocalDbRecord("settings", stampRecord({ key: name, value, ...extraFields }));
}

export async function getCachedLocalSetting(key: string): Promise<unknown> {
  return (await getLocalDbRecord<LocalSettingRecord>("settings", key))?.value;
}
