import { useMemo } from "react";
import { filterWalletMovementsByPeriod, type WalletLedger, type WalletMovement } from "../../wallets/walletMovements";
import { type FinancePeriod, getFinancePeriodRange } from "../periods";

const NOTHING: readonly WalletMovement[] = [];

/** An account's movements in one period, newest first. */
export function usePeriodMovements(
  ledger: WalletLedger | undefined,
  { kind, offset }: FinancePeriod,
): readonly WalletMovement[] {
  return useMemo(
    () => filterWalletMovementsByPeriod(ledger?.movements() ?? NOTHING, getFinancePeriodRange({ kind, offset })),
    [ledger, kind, offset],
  );
}
