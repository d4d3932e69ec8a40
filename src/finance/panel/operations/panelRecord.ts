import { roundMoney } from "../../../core/rules/money";
import type { FinanceShell } from "../financePanel";

/** The fields of every record made on the page of finances: its store, time and author. */
export function stampFinanceRecord({ activeStoreId, selectedProfile }: FinanceShell["settings"]) {
  return {
    storeId: activeStoreId,
    date: new Date().toISOString(),
    profileId: selectedProfile?.id ?? "admin",
    profileName: selectedProfile?.name ?? "Admin",
  };
}

/**
 * Compares amounts as they are shown, so that people can take out everything they see: where money has no decimals,
 * "1.000" may stand for 999.6.
 */
export function isMoreThanShown(amount: number, available: number): boolean {
  return amount > Math.max(available, roundMoney(available));
}
