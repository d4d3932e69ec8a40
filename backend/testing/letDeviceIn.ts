import { DEVICE_ACCESS_TABLE, type DeviceAccess, deviceAccessKey } from "../accessRules";
import type { PlainRecord } from "../firestore/values";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import type { Backend } from "../startBackend";

interface AcceptedDevice extends Pick<DeviceAccess, "storeId"> {
  ownerUid: string;
  deviceUid: string;
  /** The one that is open on it: an administrator's when left out. */
  profile?: PlainRecord & { id: string };
}

/** As after the owner's yes and the right PIN. Gives the key of the access, which ends with it. */
export async function letDeviceIn(
  { database }: Pick<Backend, "database">,
  { ownerUid, deviceUid, storeId, profile = { id: "administrator", role: "master" } }: AcceptedDevice,
): Promise<string> {
  const key = deviceAccessKey(ownerUid, deviceUid);
  const place = accountDataPath(ownerUid);
  await database.change((draft) => {
    new PlainDocuments(draft, place).set("profiles", profile.id, profile);
    const access: DeviceAccess = { storeId, profilePath: `${place}profiles/${profile.id}` };
    draft.set(DEVICE_ACCESS_TABLE, key, access);
  });
  return key;
}
