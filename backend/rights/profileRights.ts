import {
  mayAsStaff,
  type PermissionHolder,
  type PermissionId,
  restaurantOperationPermissions,
} from "../../src/core/rules/permissions";

/**
 * Who holds which right: whether a profile has it follows from its role and its permissions. `recordRights` says what
 * may be written with it, and each function which right it asks for.
 */
export type Right = (profile: WorkingProfile) => boolean;

/** The profile that is working on a device. */
export interface WorkingProfile extends PermissionHolder {
  id: string;
}

export const anyOf =
  (...permissions: PermissionId[]): Right =>
  (profile) =>
    mayAsStaff(profile, ...permissions);

export const either =
  (...rights: Right[]): Right =>
  (profile) =>
    rights.some((right) => right(profile));

/** The right that no profile has, only the account's owner. */
export const nobody: Right = () => false;

/** Everybody but sellers. */
export const staff: Right = ({ role }) => role !== "seller";

/** The right to set up the store. */
export const settingsKeeper = anyOf("settings_manage");

/** The right to open the administration, where requests are answered. */
export const administration = anyOf("settings_manage", "profiles_manage", "discounts_approve");

export const discountApprover = either(anyOf("discounts_approve"), ({ role }) => role === "master");

/**
 * The right to look after orders, and to have their guides made, which cost money. Whoever sells without it leaves the
 * guide to those who have it.
 */
export const orderKeeper = anyOf("orders", "orders_cancel", ...restaurantOperationPermissions);

export const orderManager = anyOf("orders");

/** The right to void completed sales without asking for approval. */
export const saleVoider = either(discountApprover, anyOf("orders_cancel"));

/** The right to see what buyers have ordered, and to reject it. */
export const buyerOrderKeeper = anyOf("orders", "catalog_manage", "settings_manage");

/** The right to look after the money. */
export const accountant = anyOf("finances");

export const inventoryEditor = anyOf("inventory_edit");

/** The right to bring goods from abroad into the inventory, and to undo that. */
export const importKeeper = staff;

/** The right to record what suppliers bring, and to take that back. */
export const purchaseKeeper = staff;

/** The right to read supplier invoices with the scanner. */
export const invoiceScanner = anyOf(
  ...(["inventory_edit", "settings_manage", "invoice_scanner_use", "invoice_scanner_manage"] as const),
);

/** The right to decide what a scanned invoice is used for. */
export const invoiceScannerUser = anyOf("invoice_scanner_use");

/** The right to see the files of all scanned invoices, and to delete them. */
export const invoiceOriginalsKeeper = anyOf("settings_manage", "invoice_scanner_manage");

export const catalogKeeper = anyOf("catalog_manage", "settings_manage");

/** The right to open the page of the catalog, which shows what buyers do there. */
export const catalogVisitor = either(catalogKeeper, administration);

/** The right to decide about buyers' transfers and paid orders, and about how buyers can pay. */
export const catalogPaymentManager = anyOf("catalog_payments_manage");

/** The right to see how buyers can pay, which is shown among the store's settings. */
export const catalogPaymentReader = anyOf("catalog_payments_manage", "catalog_payments_view", "settings_manage");

/** The right to see where a parcel is, and to print its label. */
export const shippingStaff = staff;

/** The right to cancel a parcel that is paid. */
export const parcelKeeper = either(orderKeeper, settingsKeeper);

/** The right to decide which account carriers pay to. */
export const shippingAccountKeeper = anyOf("settings_manage", "envios99_configure");

/** The right to look after the store's listings on marketplaces. */
export const salesChannelKeeper = either(anyOf("marketplaces_manage"), ({ role }) => role === "master");

/** The right to see the state of those listings. */
export const salesChannelVisitor = either(anyOf("marketplaces_view"), salesChannelKeeper);
