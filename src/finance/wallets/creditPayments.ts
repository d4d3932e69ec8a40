import { listCreditPayments } from "../../core/rules/orderState";
import { subtractAmount, withoutDust } from "../../core/rules/recordAmounts";
import type { FinanceSale } from "../records/financeRecord";
import { cashWallet, transferWallet } from "./paymentWallets";

/** Divides what was paid of store credit among the accounts that it went to: what didn't come by transfer is cash. */
export function divideCreditPayments(order: FinanceSale, paid: number) {
  let cash = paid;
  const transfers = new Map<string, number>();
  for (const { financeWalletId: walletId, amount } of listCreditPayments(order)) {
    if (walletId === cashWallet.id) continue;
    const transferred = Math.min(cash, amount);
    cash = subtractAmount(cash, transferred);
    transfers.set(walletId, withoutDust((transfers.get(walletId) ?? 0) + transferred));
  }
  return [
    { walletId: cashWallet.id, method: cashWallet.method, amount: cash },
    ...[...transfers].map(([walletId, amount]) => ({ walletId, method: transferWallet.method, amount })),
  ].filter(({ amount }) => amount > 0);
}
