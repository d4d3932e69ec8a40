/*
 * Collects the amount, the receiving wallet and a note for a withdrawal from the cash-on-delivery
 * balance, and hands them to the operation when the form is saved. The wallet and the amount also
 * go to the drawer hook, whose result feeds both the drawer field and the shift sent with the
 * withdrawal.
 */
import { useState } from "react";
import { QuorviTextField } from "../../../ui/controls/QuorviFields";
import { SavingFormDialog } from "../../../ui/modal/SavingFormDialog";
import { DrawerField } from "../../drawer/DrawerField";
import { WalletField } from "../../wallets/WalletField";
import type { FinancePanel } from "../financePanel";
import { withdrawCashOnDeliveryBalance } from "../operations/cashOnDelivery";
import { BalanceBox } from "./BalanceBox";
import { useWalletDrawer } from "./useWalletDrawer";
import { WithdrawnAmountField } from "./WithdrawnAmountField";

export function CashOnDeliveryWithdrawalDialog({ panel }: { panel: FinancePanel }) {
  // A balance below zero is shown as it is, but the amount field gets 0 as available.
  const { cashOnDeliveryWallet, paymentWallets, defaultPaymentWallet } = panel.figures;
  // The amount stays the text that was typed; it is passed on without being converted here.
  const [amount, setAmount] = useState("");
  const [note, setNote] = useState("");
  const [chosenWalletId, setChosenWalletId] = useState("");
  // Until a wallet is chosen this follows the default one, even if that becomes known only after
  // the dialog opens. Without a default it is empty.
  const arrivalWalletId = chosenWalletId || (defaultPaymentWallet?.id ?? "");
  const drawer = useWalletDrawer(panel, { money: "arrives", walletId: arrivalWalletId, amount });
  return (
    <SavingFormDialog
      tellsFaults
      title="Retirar saldo contra entrega"
      backLayerId="finance:cash-on-delivery-withdraw"
      backLayerPriority={950}
      submitLabel="Registrar retiro"
      save={() => withdrawCashOnDeliveryBalance(panel, { amount, note, arrivalWalletId, shiftId: drawer.shiftId })}
      onClose={() => panel.show({ cashOnDeliveryForm: null })}
    >
      <BalanceBox label="Saldo disponible" amount={cashOnDeliveryWallet.balance} />
      <WithdrawnAmountField
        label="Valor del retiro"
        available={Math.max(0, cashOnDeliveryWallet.balance)}
        value={amount}
        onChange={setAmount}
      />
      <WalletField money="arrives" wallets={paymentWallets} value={arrivalWalletId} onChange={setChosenWalletId} />
      <DrawerField {...drawer} />
      <QuorviTextField
        label="Nota"
        placeholder="Opcional"
        value={note}
        onChange={({ target }) => setNote(target.value)}
      />
    </SavingFormDialog>
  );
}
