import { useEffect } from "react";
import { useShallow } from "zustand/react/shallow";
import type { PaymentWallet } from "../../sales/records/paymentWallet";
import { usePosSale, usePosShell } from "../state/PosSaleProvider";
import { getTransferAccount, listTransferAccounts } from "./paymentRouting";
import { keepTransferAccounts } from "./transferAccountMemory";

/** The account that receives what this sale is paid by transfer. */
export function useTransferAccount(): PaymentWallet {
  const finances = usePosShell(
    useShallow(({ data: { storeFinances, areFinancesKnown } }) => ({ storeFinances, areFinancesKnown })),
  );
  const storeId = usePosShell(({ settings }) => settings.activeStoreId);
  const chosenId = usePosSale(({ financeWalletId }) => financeWalletId);
  useEffect(() => {
    if (finances.areFinancesKnown) keepTransferAccounts(storeId, listTransferAccounts(finances, storeId));
  }, [finances, storeId]);
  return getTransferAccount(finances, chosenId, storeId);
}
