import { decodeFields } from "../../src/core/backend/documentValues";
import { isStoreMember } from "../../src/core/rules/storeMembership";
import { toText } from "../../src/core/rules/text";
import type { Draft, RowReader } from "../draft";
import { readDocument, writeDocument } from "../firestore/documents";
import { encodeFields, type PlainRecord } from "../firestore/values";
import { findFileRight } from "../profileRights";

/**
 * What a device may use since the owner let it in: a document of the account, which a Firebase project's own rules read too. Only
 * functions write it.
 */
export interface DeviceAccess {
  /** The profile that was unlocked on it: who deletes the profile puts the device out too. */
  profileId: string;
  /** The store that let the device in. Null where it works in all of the account's. */
  storeId: string | null;
  /** The request that the access comes from. */
  requestId: string;
  /** Where the profile may keep files, by the names below: the rules for files can't read the profile itself. */
  folders: string[];
}

/** Each with a file that takes the same right as all others there. */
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

/** What is left of the access once its profile is another. Nothing without the profile. */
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

/** Gives the path of its document, with which the access ends. */
export function keepDeviceAccess(draft: Draft, ownerUid: string, deviceUid: string, access: DeviceAccess): string {
  const path = `${devicesPath(ownerUid)}/${deviceUid}`;
  writeDocument(draft, path, encodeFields({ ...access }));
  return path;
}
