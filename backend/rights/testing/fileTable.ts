/**
 * Who may do what with files, as `accessTable` says it for records. "<owner>" stands for the account. "write" means to
 * add, to replace and to remove a file.
 */
export type FileRow = [use: "read" | "add" | "replace" | "remove" | "write", files: string, who: string];

const PHOTO = "inventoryMedia/s1/products/tea";
const PHOTO_ELSEWHERE = "inventoryMedia/s2/products/tea";
const PROFILE_PICTURE = "storeMedia/s1/public/profile/luis/a";
const CATEGORY_PICTURE = "storeMedia/s1/public/category/tea/a";
const LOGO = "storeMedia/s1/public/logo/main/a";
const IDENTITY_PHOTO = "storeMedia/s1/verification/front/main/a";
const COVER = "premiumStores/s1/brand/cover/home/a";
const INVOICE = "supplierInvoices/s1/2025/a";
const SCANNED_INVOICE = "invoiceScannerSources/<owner>/s1/a";
const CATALOG = "catalog-snapshots/catalog-of-<owner>/2026/a";
const NOBODYS_CATALOG = "catalog-snapshots/nobody/2026/a";

export const fileRows: FileRow[] = [
  ["read", `${INVOICE} ${SCANNED_INVOICE}`, "store"],
  ["read", `${PHOTO} ${PHOTO_ELSEWHERE} ${PROFILE_PICTURE} ${CATEGORY_PICTURE} ${LOGO}`, "everybody"],
  ["read", `${COVER} ${CATALOG} ${NOBODYS_CATALOG}`, "everybody"],
  ["read", IDENTITY_PHOTO, "catalog maker"],

  ["add", PHOTO, "goods maker"],
  ["replace", PHOTO, "goods"],
  ["remove", PHOTO, "goods"],
  ["add", PHOTO_ELSEWHERE, "otherStore owner maker"],
  ["replace", PHOTO_ELSEWHERE, "otherStore owner"],
  ["remove", PHOTO_ELSEWHERE, "otherStore owner"],
  ["write", PROFILE_PICTURE, "profiles"],
  ["write", CATEGORY_PICTURE, "goods catalog"],
  ["write", `${LOGO} ${IDENTITY_PHOTO} ${COVER}`, "catalog"],
  ["write", CATALOG, "catalog maker"],
  ["write", INVOICE, "staff"],
  ["write", SCANNED_INVOICE, "goods settings"],
  ["add", `${NOBODYS_CATALOG} notes/s1/a/b`, "nobody"],
];
