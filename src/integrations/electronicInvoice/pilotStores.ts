import type { StoreRecord } from "../../core/rules/accountRecords";
import { toLowerText } from "../../core/rules/text";
import { electronicInvoiceEndpoint, electronicInvoicePilotStoreSlugs } from "../../core/settings/deploymentSettings";

/** Electronic invoices are tried out by a few shops, by hand. */
export const isElectronicInvoicePilotStore = ({ publicSlug }: StoreRecord): boolean =>
  electronicInvoiceEndpoint !== "" && electronicInvoicePilotStoreSlugs.includes(toLowerText(publicSlug).trim());
