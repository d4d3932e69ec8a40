import { listCreditTransfers } from "../../core/rules/orderState";
import { subtractAmount } from "../../core/rules/recordAmounts";
import type { FinanceSale } from "../records/financeRecord";
import { cashWallet, transferWallet } from "./paymentWallets";

/** Divides what was paid of store credit among the accounts that it went to: what didn't come by transfer is cash. */
export function divideCreditPayments(order: FinanceSale, paid: number) {
  let cash = paid;
  const transfers = listCreditTransfers(order).map(({ financeWalletId: walletId, amount: transferred }) => {
    const amount = Math.min(cash, transferred);
    cash = subtractAmount(cash, amount);
    return { walletId, method: transferWallet.method, amount };
  });
  return [{ walletId: cashWallet.id, method: cashWallet.method, amount: cash }, ...transfers].filter(
    ({ amount }) => amount > 0,
  );
}
