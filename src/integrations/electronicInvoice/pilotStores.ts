import type { StoreRecord } from "../../core/rules/accountRecords";
import { toLowerText } from "../../core/rules/text";
import { electronicInvoiceEndpoint, electronicInvoicePilotStoreSlugs } from "../../core/settings/deploymentSettings";

/** Returns true for the few shops that test electronic invoices by hand. */
export const isElectronicInvoicePilotStore = ({ publicSlug }: StoreRecord): boolean =>
  electronicInvoiceEndpoint !== "" && electronicInvoicePilotStoreSlugs.includes(toLowerText(publicSlug).trim());
