import { createContext, use } from "react";
import { formatMoney } from "../../core/rules/money";
import type { StorefrontCatalog } from "../snapshot/storefrontCatalog";

/**
 * The money of the store whose catalog is open: `<CatalogCurrency value={catalog.currency}>` stands around its page, since a
 * buyer's device knows no store. Outside of components `formatMoney(amount, catalog.currency)` does the same.
 */
export const CatalogCurrency = createContext<StorefrontCatalog["currency"] | undefined>(undefined);

/** Writes amounts in the catalog's money. */
export function useCatalogMoney(): (amount: unknown) => string {
  const currency = use(CatalogCurrency);
  return (amount) => formatMoney(amount, currency);
}
