import { useState } from "react";
import { QuorviTextField } from "../../../ui/controls/QuorviFields";
import { SavingFormDialog } from "../../../ui/modal/SavingFormDialog";
import { DrawerField } from "../../drawer/DrawerField";
import { pickSourceWallet } from "../../wallets/paymentWallets";
import { WalletField } from "../../wallets/WalletField";
import type { FinancePanel } from "../financePanel";
import { withdrawDeliveryBalance } from "../operations/deliveryWithdrawal";
import { BalanceBox } from "./BalanceBox";
import { useWalletDrawer } from "./useWalletDrawer";
import { WithdrawnAmountField } from "./WithdrawnAmountField";

export function DeliveryWithdrawalDialog({ panel }: { panel: FinancePanel }) {
  const { deliveryWallet, paymentWallets } = panel.figures;
  const [form, setForm] = useState(() => ({ amount: "", note: "", sourceWalletId: pickSourceWallet(paymentWallets) }));
  const change = (fields: Partial<typeof form>) => setForm((current) => ({ ...current, ...fields }));
  const drawer = useWalletDrawer(panel, { money: "leaves", walletId: form.sourceWalletId, amount: form.amount });
  return (
    <SavingFormDialog
      tellsFaults
      title="Retirar domicilios"
      backLayerId="finance:delivery-wallet-withdraw"
      backLayerPriority={950}
      submitLabel="Registrar retiro"
      save={() => withdrawDeliveryBalance(panel, { ...form, shiftId: drawer.shiftId })}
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
        value={form.sourceWalletId}
        onChange={(sourceWalletId) => change({ sourceWalletId })}
      />
      <DrawerField {...drawer} />
      <QuorviTextField
        label="Nota"
        placeholder="Opcional"
        value={form.note}
        onChange={({ target }) => change({ note: target.value })}
      />
    </SavingFormDialog>
  );
}
