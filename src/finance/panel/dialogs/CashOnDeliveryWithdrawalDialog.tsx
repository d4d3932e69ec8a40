import { useState } from "react";
import { QuorviTextField } from "../../../ui/controls/QuorviFields";
import { QuorviNumberField } from "../../../ui/controls/QuorviNumberField";
import { SavingFormDialog } from "../../../ui/modal/SavingFormDialog";
import type { FinancePanel } from "../financePanel";
import { withdrawCashOnDeliveryBalance } from "../operations/cashOnDelivery";
import { BalanceBox } from "./BalanceBox";

export function CashOnDeliveryWithdrawalDialog({ panel }: { panel: FinancePanel }) {
  const [amount, setAmount] = useState("");
  const [note, setNote] = useState("");
  return (
    <SavingFormDialog
      title="Retirar saldo contra entrega"
      backLayerId="finance:cash-on-delivery-withdraw"
      backLayerPriority={950}
      submitLabel="Registrar retiro"
      save={() => withdrawCashOnDeliveryBalance(panel, { amount, note })}
      onClose={() => panel.show({ cashOnDeliveryForm: null })}
    >
      <BalanceBox label="Saldo disponible" amount={panel.figures.cashOnDeliveryWallet.balance} />
      <QuorviNumberField
        required
        autoFocus
        label="Valor del retiro"
        placeholder="0"
        value={amount}
        onChange={({ target }) => setAmount(target.value)}
      />
      <QuorviTextField
        label="Nota"
        placeholder="Opcional"
        value={note}
        onChange={({ target }) => setNote(target.value)}
      />
    </SavingFormDialog>
  );
}
