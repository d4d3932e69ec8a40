import type { PaymentWallet } from "../../sales/records/paymentWallet";
import { usePosSale, usePosShell } from "../state/PosSaleProvider";
import { getTransferAccount } from "./paymentRouting";

/** The account that receives what this sale is paid by transfer. */
export function useTransferAccount(): PaymentWallet {
  const finances = usePosShell(({ data }) => data.storeFinances);
  const storeId = usePosShell(({ settings }) => settings.activeStoreId);
  const chosenId = usePosSale(({ financeWalletId }) => financeWalletId);
  return getTransferAccount(finances, chosenId, storeId);
}
