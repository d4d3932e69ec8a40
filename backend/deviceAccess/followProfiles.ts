import { decodeFields } from "../../src/core/backend/documentValues";
import { asInCloud } from "../asInCloud";
import type { Database } from "../database";
import type { Draft, RowChange } from "../draft";
import {
  collectionTable,
  deleteDocument,
  readDocument,
  type StoredDocument,
  tableCollection,
} from "../firestore/documents";
import { type DeviceAccess, devicesPath, keepDeviceAccess, renewAccess } from "./deviceAccess";

const PROFILES = /^artifacts\/QUORVI\/accounts\/([^/]+)\/public\/data\/profiles$/;

/**
 * Owners write profiles without a function. The devices on which one is open follow it: into which folders they may write, and
 * into which stores. On a Firebase project this is a trigger.
 */
export function followProfiles(database: Database): void {
  database.subscribe((changes) => {
    for (const { ownerUid, profileId } of changes.flatMap(readProfileChange)) {
      database
        .change(asInCloud((draft) => renewDevices(draft, ownerUid, profileId)))
        .catch((error) => console.warn(`The devices of the profile ${profileId} were left behind:`, error));
    }
  });
}

function readProfileChange({ table, key }: RowChange): { ownerUid: string; profileId: string }[] {
  const [, ownerUid] = PROFILES.exec(tableCollection(table) ?? "") ?? [];
  return ownerUid ? [{ ownerUid, profileId: key }] : [];
}

/** By the profile as it is now: another change may have come meanwhile. */
function renewDevices(draft: Draft, ownerUid: string, profileId: string): void {
  const profile = readDocument(draft, `artifacts/QUORVI/accounts/${ownerUid}/public/data/profiles/${profileId}`);
  const devices = draft.find<StoredDocument>(collectionTable(devicesPath(ownerUid)), { profileId });
  for (const [deviceUid, { fields }] of devices) {
    const access = decodeFields(fields) as unknown as DeviceAccess;
    const renewed = renewAccess(access, profile && decodeFields(profile.fields));
    if (renewed) keepDeviceAccess(draft, ownerUid, deviceUid, renewed);
    else deleteDocument(draft, `${devicesPath(ownerUid)}/${deviceUid}`);
  }
}
