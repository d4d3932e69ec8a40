import { useMemo } from "react";
import { filterWalletMovementsByPeriod, type WalletLedger, type WalletMovement } from "../../wallets/walletMovements";
import type { FinancePeriod } from "../periods";
import { usePeriodRange } from "../usePeriodRange";

const NOTHING: readonly WalletMovement[] = [];

/** An account's movements in one period, newest first. */
export function usePeriodMovements(ledger: WalletLedger | undefined, period: FinancePeriod): readonly WalletMovement[] {
  const range = usePeriodRange(period);
  return useMemo(() => filterWalletMovementsByPeriod(ledger?.movements() ?? NOTHING, range), [ledger, range]);
}
