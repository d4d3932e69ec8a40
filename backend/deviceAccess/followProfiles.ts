import { decodeFields } from "../../src/core/backend/documentValues";
import type { Draft } from "../draft";
import { collectionTable, deleteDocument, readDocument, type StoredDocument } from "../firestore/documents";
import { accountTables, type Follower } from "../followWrites";
import { accountDataPath } from "../plainDocuments";
import { type DeviceAccess, devicesPath, keepDeviceAccess, renewAccess } from "./deviceAccess";
import { checkDevicesOf } from "./deviceRequests";

/**
 * Updates the access of devices when their profile changes, since owners write profiles without a function. The access
 * says which folders a device may write to, and which stores it may enter.
 */
export const profileFollower: Follower = {
  table: accountTables("profiles"),
  problem: "The devices of a profile were left behind",
  follow: (change, { ownerUid, key }) => change((draft) => renewDevices(draft, ownerUid, key)),
};

/** Reads the profile as it is now, since another change may have come meanwhile. */
function renewDevices(draft: Draft, ownerUid: string, profileId: string): void {
  const profile = readDocument(draft, `${accountDataPath(ownerUid)}profiles/${profileId}`);
  const devices = draft.find<StoredDocument>(collectionTable(devicesPath(ownerUid)), { profileId });
  for (const [deviceUid, { fields }] of devices) {
    const access = decodeFields(fields) as unknown as DeviceAccess;
    const renewed = renewAccess(access, profile && decodeFields(profile.fields));
    if (renewed) keepDeviceAccess(draft, ownerUid, deviceUid, renewed);
    else deleteDocument(draft, `${devicesPath(ownerUid)}/${deviceUid}`);
  }
  checkDevicesOf(draft, ownerUid, profileId);
}
