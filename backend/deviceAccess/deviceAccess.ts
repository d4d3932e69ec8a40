import { decodeFields } from "../../src/core/backend/documentValues";
import { isStoreMember } from "../../src/core/rules/storeMembership";
import { toText } from "../../src/core/rules/text";
import type { Draft, RowReader } from "../draft";
import { readDocument, writeDocument } from "../firestore/documents";
import { encodeFields, type PlainRecord } from "../firestore/values";
import { findFileRight } from "../rights/fileRights";

/**
 * What a device may use after the owner has let it in. It is a document of the account, since the rules of a Firebase
 * project read it too. Only functions write it.
 */
export interface DeviceAccess {
  /** The profile that was unlocked on the device. Deleting the profile also ends the device's access. */
  profileId: string;
  /** The store that let the device in. Null when the device works in all stores of the account. */
  storeId: string | null;
  /** The id of the request from which the access comes. */
  requestId: string;
  /**
   * The folders in which the profile may keep files, by the names below. They are copied here because the rules for
   * files can't read the profile itself.
   */
  folders: string[];
}

/** The folders, each with an example of a file. All files in a folder need the same right. */
const FOLDERS = {
  inventoryMedia: "inventoryMedia/store/photo",
  profile: "storeMedia/store/public/profile/photo",
  category: "storeMedia/store/public/category/photo",
  storeMedia: "storeMedia/store/public/logo/photo",
  supplierInvoices: "supplierInvoices/store/invoice",
  invoiceScannerSources: "invoiceScannerSources/owner/store/invoice",
};

export const listFolders = (profile: PlainRecord): string[] =>
  Object.entries(FOLDERS).flatMap(([name, file]) => (findFileRight(file)({ ...profile, id: "" }) ? [name] : []));

/** Returns the access after its profile has changed. Undefined when the profile no longer exists. */
export function renewAccess(access: DeviceAccess, profile: PlainRecord | undefined): DeviceAccess | undefined {
  if (!profile) return undefined;
  const storeId = access.storeId ?? (isStoreMember(profile) ? null : toText(profile.storeId));
  return { ...access, storeId, folders: listFolders(profile) };
}

export const devicesPath = (ownerUid: string): string => `artifacts/QUORVI/accounts/${ownerUid}/devices`;

export function findDeviceAccess(reader: RowReader, ownerUid: string, deviceUid: string): DeviceAccess | undefined {
  const document = readDocument(reader, `${devicesPath(ownerUid)}/${deviceUid}`);
  return document && (decodeFields(document.fields) as unknown as DeviceAccess);
}

/** Saves an access and returns the path of its document. Deleting that document ends the access. */
export function keepDeviceAccess(draft: Draft, ownerUid: string, deviceUid: string, access: DeviceAccess): string {
  const path = `${devicesPath(ownerUid)}/${deviceUid}`;
  writeDocument(draft, path, encodeFields({ ...access }));
  return path;
}
