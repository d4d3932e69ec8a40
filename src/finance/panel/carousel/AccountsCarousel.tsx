import type { FinancePanel } from "../financePanel";

/** The store's accounts, a card for each. */
export function AccountsCarousel(_: { panel: FinancePanel }) {
  return null;
}
