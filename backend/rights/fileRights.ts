import { anyOf, catalogKeeper, either, inventoryEditor, invoiceScanner, type Right, staff } from "./profileRights";

/** The right that a profile needs to add, change or delete a file of its store. */
export function findFileRight(path: string): Right {
  return FILE_RIGHTS.find(([paths]) => paths.test(path))?.[1] ?? staff;
}

/** The right for each folder, the first that fits. Any other file is for everybody but sellers. */
const FILE_RIGHTS: [path: RegExp, right: Right][] = [
  [/^inventoryMedia\//, inventoryEditor],
  [/^storeMedia\/[^/]+\/public\/profile\//, anyOf("profiles_manage")],
  [/^storeMedia\/[^/]+\/public\/category\//, either(inventoryEditor, catalogKeeper)],
  [/^(storeMedia|catalog-snapshots|premiumStores)\//, catalogKeeper],
  [/^invoiceScannerSources\//, invoiceScanner],
];

/** Lists the rights for reading a private file, besides working in its store. */
export const listReadingRights = (path: string): Right[] => (PRIVATE_PHOTOS.test(path) ? [catalogKeeper] : []);

/** The photos with which the owner proves their identity, beside the store's public files. */
const PRIVATE_PHOTOS = /^storeMedia\/[^/]+\/(?!public\/)/;
