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

export const useWalletDrawer = ({ shell }: FinancePanel, { money, walletId, amount }: MovedMoney) =>
  useDrawerChoice(shell.data.drawers, {
    money,
    amount: parseAmount(amount),
    isCash: walletId === cashWallet.id,
  });
