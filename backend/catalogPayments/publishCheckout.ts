import { readPublishedCheckout } from "../../src/catalog/payments/publishedCheckout";
import type { PlainDocuments } from "../plainDocuments";
import type { StorePlace } from "../storePlace";
import type { PaymentAccounts } from "./paymentAccounts";
import { listOfferedMethods } from "./paymentMethods";

/**
 * Updates what buyers' pages read about the store's payments, under all names of its catalog. This happens with each
 * change, so that nobody has to publish the products again.
 */
export function publishCheckout(
  { root, account }: Record<"root" | "account", PlainDocuments>,
  { ownerUid, storeId }: StorePlace,
  accounts: PaymentAccounts,
): void {
  const methods = listOfferedMethods(accounts);
  const transfer = methods.find(({ provider }) => provider === "transfer");
  const offered = [...methods.filter(({ provider }) => provider !== "transfer"), ...(transfer ? [transfer] : [])];
  const { checkoutEnabled, whatsappCheckoutEnabled, shipping99Enabled } = accounts.settings;
  const hasMethods = offered.length > 0;
  account.update("stores", storeId, {
    catalogPaymentsEnabled: hasMethods,
    // Carriers can collect money too.
    catalogCheckoutEnabled: checkoutEnabled && (hasMethods || shipping99Enabled),
    catalogWhatsAppCheckoutEnabled: whatsappCheckoutEnabled,
    catalogCheckoutMethods: offered.map(({ provider, label, basisPoints, fixedCop }) => {
      return { provider, label, basisPoints, fixedCop };
    }),
  });

  const published = readPublishedCheckout(account.get("stores", storeId) ?? {});
  const inSettings = Object.fromEntries(Object.entries(published).map(([name, value]) => [`settings.${name}`, value]));
  for (const [id, catalog] of root.find("public_catalogs", { ownerUid, storeId })) {
    root.update("public_catalogs", id, { ...published, ...(catalog.settings !== undefined && inSettings) });
  }
}
