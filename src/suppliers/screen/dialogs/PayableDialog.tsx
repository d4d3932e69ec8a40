import { useState } from "react";
import { formatMoney, matchShownAmount, roundMoney } from "../../../core/rules/money";
import { firstText } from "../../../core/rules/text";
import { DrawerField, useDrawerChoice } from "../../../finance/drawer/DrawerField";
import { isMoreThanShown } from "../../../finance/panel/operations/panelRecord";
import { cashWallet } from "../../../finance/wallets/paymentWallets";
import { WalletField } from "../../../finance/wallets/WalletField";
import { QuorviTextField } from "../../../ui/controls/QuorviFields";
import { QuorviNumberField } from "../../../ui/controls/QuorviNumberField";
import { SavingFormDialog } from "../../../ui/modal/SavingFormDialog";
import { getOwedAmount, limitPayment, type SupplierPayableRecord } from "../../payables";
import { describeBoughtGoods, describeDueDate } from "../payableTexts";
import { tellFailure } from "../supplierErrors";
import type { SuppliersPanel } from "../suppliersPanel";
import { type DoubtfulPayment, PaymentConfirmation } from "./PaymentConfirmation";

interface PayableDialogProps {
  panel: SuppliersPanel;
  payable: SupplierPayableRecord;
}

/** The supplier takes goods back, and is owed less for it. It stands among the accounts, since nobody pays then. */
const CREDIT_NOTE = { id: "credit-note", name: "Nota crédito (no sale dinero)" };

/** Pays the whole debt to a supplier or a part of it. What is left of a larger payment goes on to the supplier's next debt. */
export function PayableDialog({ panel, payable: opened }: PayableDialogProps) {
  const { shell, texts, show } = panel;
  const [chosen, setChosen] = useState(opened);
  // The current debt, since another till may pay it while the dialog is open.
  const payable = shell.data.payables.find(({ id }) => id === chosen.id) ?? chosen;
  const nextPayable = panel.openPayables.find(
    ({ id, supplierId }) => id !== payable.id && supplierId && supplierId === payable.supplierId,
  );
  const balance = getOwedAmount(payable);
  const supplierName = firstText(payable.supplierNameSnapshot) || "Proveedor";
  const [form, setForm] = useState(() => ({ amount: String(roundMoney(balance)), notes: "", walletId: cashWallet.id }));
  // The funds are read while the person types, so that nobody has to wait for them afterwards.
  const [availableFunds, setAvailableFunds] = useState(shell.actions.readAvailableFunds);
  const [doubtful, setDoubtful] = useState<DoubtfulPayment | null>(null);
  // What was handed over, even if this debt doesn't take all of it.
  const typed = matchShownAmount(Number(form.amount) || 0, balance);
  const isCreditNote = form.walletId === CREDIT_NOTE.id;
  const isCash = form.walletId === cashWallet.id;
  const drawer = useDrawerChoice(shell.data.drawers, { money: "leaves", amount: typed, isCash });
  const close = () => show({ paymentOf: null });
  const pay = async ({ amount, rest }: Pick<DoubtfulPayment, "amount" | "rest">) => {
    const { notes, walletId } = form;
    const source = isCreditNote ? { isCreditNote } : { walletId, shiftId: drawer.shiftId };
    await shell.actions.onPayPayable(payable.id, { amount, notes, ...source });
    if (!rest || !nextPayable) return close();
    setDoubtful(null);
    setChosen(nextPayable);
    setForm({ ...form, amount: String(rest) });
    setAvailableFunds(shell.actions.readAvailableFunds);
  };
  const submit = async () => {
    const requested = Number(form.amount) || 0;
    const amount = limitPayment(requested, balance);
    if (amount === 0) throw new Error("supplier-payment-invalid");
    const rest = isMoreThanShown(requested, balance) ? roundMoney(requested - amount) : 0;
    const funds = isCreditNote ? undefined : await availableFunds;
    const available = funds !== undefined && isMoreThanShown(amount, funds) ? funds : undefined;
    if (rest || available !== undefined) setDoubtful({ requested, amount, rest, available });
    else await pay({ amount, rest });
  };
  return (
    <>
      <SavingFormDialog
        tellsFaults
        title="Pagar deuda a proveedor"
        backLayerId="suppliers:payment"
        backLayerLabel="Pagar deuda"
        backLayerPriority={930}
        submitLabel="Registrar pago"
        savingLabel="Pagando..."
        save={() => tellFailure(shell, submit)}
        onClose={close}
      >
        <div className="rounded-card bg-surface-2 px-4 py-3">
          <p className="text-muted text-small">Proveedor</p>
          <p className="wrap-anywhere font-semibold text-input">{supplierName}</p>
          <p className="text-muted tabular-nums">Saldo {formatMoney(balance)}</p>
          <p className="wrap-anywhere text-muted text-small">
            {[describeDueDate(payable).text, describeBoughtGoods(payable, shell.data.purchases)]
              .filter(Boolean)
              .join(" · ")}
          </p>
        </div>
        <QuorviNumberField
          mustBePositive
          autoFocus
          isMoney
          label="Monto a pagar"
          value={form.amount}
          onChange={({ target }) => setForm({ ...form, amount: target.value })}
        />
        <WalletField
          money="leaves"
          wallets={[...shell.data.wallets, CREDIT_NOTE]}
          value={form.walletId}
          onChange={(walletId) => setForm({ ...form, walletId })}
        />
        <DrawerField {...drawer} />
        <QuorviTextField
          label="Nota"
          value={form.notes}
          onChange={({ target }) => setForm({ ...form, notes: target.value })}
        />
      </SavingFormDialog>
      {doubtful && (
        <PaymentConfirmation
          texts={texts}
          supplierName={supplierName}
          payment={doubtful}
          hasNextDebt={nextPayable !== undefined}
          confirm={() => tellFailure(shell, () => pay(doubtful))}
          onClose={() => setDoubtful(null)}
        />
      )}
    </>
  );
}
