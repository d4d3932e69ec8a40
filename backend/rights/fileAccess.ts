import { premiumAssetExtensions, premiumAssetRules } from "../../src/online-store/builder/images/assetRules";
import { invoiceReaderLimits } from "../../src/suppliers/invoiceReader/limits";
import { readDocument } from "../firestore/documents";
import { findStoreRecord, type StorePlace } from "../storePlace";
import { findFileRight, listReadingRights } from "./fileRights";
import { readPlace } from "./guardedRecord";
import { isMaker } from "./makers";
import { actsForStore, isNamelessOwner, type Visitor } from "./storeAccess";

/**
 * Who may read and write which file. A file belongs to a store, and is used by whoever works there, as with records
 * (`documentAccess`). What a device may change also depends on the rights of its profile (`fileRights`).
 *
 * | files                                     | their store                       | exceptions                     |
 * |-------------------------------------------|-----------------------------------|--------------------------------|
 * | `inventoryMedia/{store}/…`                | in the path                       | everybody reads                |
 * | `storeMedia/{store}/…`                    | in the path                       | everybody reads `public/…`,    |
 * |                                           |                                   | catalog managers read the rest |
 * | `premiumStores/{store}/…`                 | in the path                       | everybody reads                |
 * | `supplierInvoices/{store}/…`              | in the path                       |                                |
 * | `invoiceScannerSources/{owner}/{store}/…` | in the path                       |                                |
 * | `catalog-snapshots/{id}/…`                | that of `public_catalogs/{id}`    | everybody reads                |
 * | any other file                            | none                              | nobody adds one                |
 *
 * Some files have a path without an account. They belong to the account in their metadata field `ownerUid`, which never
 * changes. Nobody can add such a file without this field, or for a store that the account doesn't have. An existing
 * file is replaced only by those who may use it. No private file can be opened by its address alone: the address would
 * go on working for a device that was removed.
 *
 * An anonymous account can't add files that everybody reads. Quorvi's own people (`makers`) also read the photos by which
 * an owner proves who they are, and publish a store's catalog again.
 */

/** Returns whether the visitor may read a file. `ownerUid` is the account that it was uploaded for. */
export function mayReadFile(visitor: Visitor, path: string, ownerUid: string): boolean {
  if (isPublicFile(path) || mayFindFile(visitor, path, ownerUid)) return true;
  return IDENTITY_PHOTOS.test(path) && isMaker(visitor.caller);
}

/**
 * Returns whether a list of files includes this one for the visitor. Public files, too, are listed only for their
 * store.
 */
export function mayFindFile(visitor: Visitor, path: string, ownerUid: string): boolean {
  return actsForStore(visitor, placeOfFile(visitor, path, ownerUid), listReadingRights(path));
}

/** Returns whether the visitor may replace, describe or delete an existing file. */
export function mayChangeFile(visitor: Visitor, path: string, ownerUid: string): boolean {
  if (path.startsWith("catalog-snapshots/") && isMaker(visitor.caller)) return true;
  return actsForStore(visitor, placeOfFile(visitor, path, ownerUid), [findFileRight(path)]);
}

/** Returns whether the visitor may add a file, or put one in an existing one's place. */
export function mayAddFile(visitor: Visitor, path: string, ownerUid: string): boolean {
  const place = findFilePlace(visitor, path, ownerUid);
  // A publication also adds watermarked copies of products' photos.
  const isPublishing = /^(catalog-snapshots|inventoryMedia)\//.test(path) && isMaker(visitor.caller);
  if (!place || !(isPublishing || actsForStore(visitor, place, [findFileRight(path)]))) return false;
  if (isPublicFile(path) && isNamelessOwner(visitor.caller, place.ownerUid)) return false;
  return findStoreRecord(visitor.reader, place) !== undefined;
}

export const isPublicFile = (path: string): boolean => PUBLIC_FILES.test(path);

const PUBLIC_FILES = /^(catalog-snapshots|inventoryMedia|premiumStores|storeMedia\/[^/]+\/public)\//;

/** The photos by which an owner proves who they are. */
const IDENTITY_PHOTOS = /^storeMedia\/[^/]+\/verification\//;

const placeOfFile = (visitor: Visitor, path: string, ownerUid: string): StorePlace =>
  findFilePlace(visitor, path, ownerUid) ?? { ownerUid, storeId: "" };

/** Returns the account and the store that a file belongs to. Undefined where no store has its files. */
function findFilePlace({ reader }: Pick<Visitor, "reader">, path: string, ownerUid: string): StorePlace | undefined {
  const [folder, first = "", second = ""] = path.split("/");
  switch (folder) {
    case "inventoryMedia":
    case "storeMedia":
    case "supplierInvoices":
    case "premiumStores":
      return { ownerUid, storeId: first };
    case "invoiceScannerSources":
      return { ownerUid: first, storeId: second };
    case "catalog-snapshots": {
      const catalog = readDocument(reader, `public_catalogs/${first}`);
      return catalog && readPlace(catalog);
    }
    default:
      return undefined;
  }
}

/**
 * Returns whether a file may have this content type, both when it is sent and when it is described later. Published
 * catalogs also open on the stores' own addresses, where a page or a script among them would run with the site's
 * rights.
 */
export function isTypeAllowed(path: string, contentType = ""): boolean {
  if (PICTURES.test(path)) return Object.hasOwn(premiumAssetExtensions, contentType);
  return !path.startsWith("catalog-snapshots/") || contentType === "application/json";
}

const PICTURES = /^(inventoryMedia|premiumStores|storeMedia)\//;

/**
 * The largest file that a store sends is a scanned invoice. Pictures of an online store have a lower limit for each
 * kind, since buyers load them with every page.
 */
export function isSizeAllowed(path: string, size: number): boolean {
  if (size > invoiceReaderLimits.maxBytes) return false;
  if (!path.startsWith("premiumStores/")) return true;
  const folder = path.split("/").slice(2, 4).join("/");
  return Object.values(premiumAssetRules).some((rules) => rules.folder === folder && size <= rules.maxBytes);
}
