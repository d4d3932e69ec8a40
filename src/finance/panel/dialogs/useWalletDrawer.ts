import { parseAmount } from "../../../core/rules/money";
import { useDrawerChoice } from "../../drawer/DrawerField";
import { cashWallet } from "../../wallets/paymentWallets";
import type { FinancePanel } from "../financePanel";

interface MovedMoney {
  money: "leaves" | "arrives";
  /** The chosen account. Only cash lies in drawers. */
  walletId: string;
  /** As it is typed. */
  amount: string;
}

/**
 * What an owner takes home in the evening was still there at the count. So a counted drawer is only listed if it was off by as
 * much: then the money had moved before, and is noted late.
 */
export function useWalletDrawer({ shell }: FinancePanel, { money, walletId, ...typed }: MovedMoney) {
  const amount = parseAmount(typed.amount);
  const isOffByIt = (difference = 0) => amount > 0 && (money === "leaves" ? -difference : difference) >= amount;
  const drawers = shell.data.drawers.filter(({ isCounted, difference }) => !isCounted || isOffByIt(difference));
  return useDrawerChoice(drawers, { money, amount, isCash: walletId === cashWallet.id });
}
