import type { FinancePanel } from "../financePanel";
import { SaleDetailDialog } from "../salesHistory/SaleDetailDialog";
import { SalesHistoryDialog } from "../salesHistory/SalesHistoryDialog";
import { CashOnDeliveryHistoryDialog } from "./CashOnDeliveryHistoryDialog";
import { CashOnDeliverySettingsDialog } from "./CashOnDeliverySettingsDialog";
import { CashOnDeliveryWithdrawalDialog } from "./CashOnDeliveryWithdrawalDialog";
import { DeliveryHistoryDialog } from "./DeliveryHistoryDialog";
import { DeliveryWithdrawalDialog } from "./DeliveryWithdrawalDialog";
import { WalletAccountDialog } from "./WalletAccountDialog";
import { WalletHistoryDialog } from "./WalletHistoryDialog";
import { WalletMovementDialog } from "./WalletMovementDialog";
import { WithdrawalFormDialog } from "./WithdrawalFormDialog";
import { WithdrawalsHistoryDialog } from "./WithdrawalsHistoryDialog";

/** All windows of the page, lowest first: "back" closes them from the last to the first. */
export default function FinanceDialogs({ panel }: { panel: FinancePanel }) {
  const { windows } = panel;
  const { withdrawals, withdrawalForm, cashOnDeliveryForm, walletHistory, walletMovement, walletAccount } = windows;
  return (
    <>
      {windows.salesHistory && <SalesHistoryDialog panel={panel} period={windows.salesHistory} />}
      {withdrawals && <WithdrawalsHistoryDialog key={withdrawals} panel={panel} account={withdrawals} />}
      {withdrawalForm && <WithdrawalFormDialog panel={panel} account={withdrawalForm} />}
      {windows.cashOnDelivery && <CashOnDeliveryHistoryDialog panel={panel} />}
      {cashOnDeliveryForm === "settings" && <CashOnDeliverySettingsDialog panel={panel} />}
      {cashOnDeliveryForm === "withdrawal" && <CashOnDeliveryWithdrawalDialog panel={panel} />}
      {walletHistory && <WalletHistoryDialog panel={panel} walletId={walletHistory} />}
      {walletMovement && <WalletMovementDialog panel={panel} movement={walletMovement} />}
      {walletAccount && <WalletAccountDialog panel={panel} account={walletAccount} />}
      {windows.delivery && <DeliveryHistoryDialog panel={panel} />}
      {windows.deliveryForm && <DeliveryWithdrawalDialog panel={panel} />}
      {windows.saleDetail && <SaleDetailDialog panel={panel} sale={windows.saleDetail} />}
    </>
  );
}
