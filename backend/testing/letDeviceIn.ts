import { type DeviceAccess, keepDeviceAccess, listFolders } from "../deviceAccess/deviceAccess";
import { deleteDocument } from "../firestore/documents";
import type { PlainRecord } from "../firestore/values";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import type { Backend } from "../startBackend";

interface AcceptedDevice extends Partial<Pick<DeviceAccess, "storeId">> {
  ownerUid: string;
  deviceUid: string;
  /** The profile that is open on the device. An administrator's when left out. */
  profile?: PlainRecord & { id: string };
}

/** Lets a device in, as after the owner's consent and the right PIN. Returns a function that puts it out again. */
export async function letDeviceIn(
  { database }: Pick<Backend, "database">,
  { ownerUid, deviceUid, storeId = null, profile = { id: "administrator", role: "master" } }: AcceptedDevice,
): Promise<() => Promise<void>> {
  const path = await database.change((draft) => {
    new PlainDocuments(draft, accountDataPath(ownerUid)).set("profiles", profile.id, profile);
    const access = { profileId: profile.id, storeId, requestId: "", folders: listFolders(profile) };
    return keepDeviceAccess(draft, ownerUid, deviceUid, access);
  });
  return () => database.change((draft) => deleteDocument(draft, path));
}
