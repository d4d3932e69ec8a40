import { roundMoney } from "../../../core/rules/money";
import type { FinanceShell } from "../financePanel";

/** What every record says that somebody writes on the page of finances: whose it is, when and by whom. */
export function stampFinanceRecord({ activeStoreId, selectedProfile }: FinanceShell["settings"]) {
  return {
    storeId: activeStoreId,
    date: new Date().toISOString(),
    profileId: selectedProfile?.id ?? "admin",
    profileName: selectedProfile?.name ?? "Admin",
  };
}

/** All that a person sees can be taken: where money has no decimals, "1.000" may stand for 999,6. */
export function isMoreThanShown(amount: number, available: number): boolean {
  return amount > Math.max(available, roundMoney(available));
}
