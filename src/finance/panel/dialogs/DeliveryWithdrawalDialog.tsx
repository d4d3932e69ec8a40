import { useState } from "react";
import { formatMoney } from "../../../core/rules/money";
import { QuorviTextField } from "../../../ui/controls/QuorviFields";
import { SavingFormDialog } from "../../../ui/modal/SavingFormDialog";
import type { FinancePanel } from "../financePanel";
import { withdrawDeliveryBalance } from "../operations/deliveryWithdrawal";
import { BalanceBox } from "./BalanceBox";
import { WalletField } from "./WalletField";
import { WithdrawnAmountField } from "./WithdrawnAmountField";

export function DeliveryWithdrawalDialog({ panel }: { panel: FinancePanel }) {
  const { deliveryWallet, paymentWallets, defaultPaymentWallet } = panel.figures;
  const [typed, setTyped] = useState({ amount: "", note: "", sourceWalletId: "" });
  const change = (fields: Partial<typeof typed>) => setTyped((current) => ({ ...current, ...fields }));
  const form = { ...typed, sourceWalletId: typed.sourceWalletId || (defaultPaymentWallet?.id ?? "") };
  return (
    <SavingFormDialog
      tellsFaults
      title="Retirar domicilios"
      backLayerId="finance:delivery-wallet-withdraw"
      backLayerPriority={950}
      submitLabel="Registrar retiro"
      save={() => withdrawDeliveryBalance(panel, form)}
      onClose={() => panel.show({ deliveryForm: null })}
    >
      <BalanceBox label="Saldo disponible" amount={deliveryWallet.balance} />
      <WithdrawnAmountField
        label="Valor del retiro"
        available={Math.max(0, deliveryWallet.balance)}
        value={form.amount}
        onChange={(amount) => change({ amount })}
      />
      <WalletField
        money="leaves"
        wallets={paymentWallets}
        getLabel={({ name, balance }) => `${name} · ${formatMoney(balance)}`}
        value={form.sourceWalletId}
        onChange={(sourceWalletId) => change({ sourceWalletId })}
      />
      <QuorviTextField
        label="Nota"
        placeholder="Opcional"
        value={form.note}
        onChange={({ target }) => change({ note: target.value })}
      />
    </SavingFormDialog>
  );
}
