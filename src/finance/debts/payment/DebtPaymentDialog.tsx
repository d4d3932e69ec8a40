/*
 * Renders the payment dialog from the panel's window state and keeps what is typed in one local
 * form. Each change merges some fields into that form; the figures, the summary and the estimate
 * are then worked out again from the record and the typed amount, so none of them is stored. The
 * choice of cash drawer is held beside the form by its own hook and joined to it on confirming.
 * Both ways to confirm end in confirmDebtPayment and differ only in whether the finances are
 * touched.
 */
import { useState } from "react";
import { roundMoney } from "../../../core/rules/money";
import { AmountLine } from "../../../ui/AmountLine";
import { CheckedForm } from "../../../ui/controls/CheckedForm";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviNumberField } from "../../../ui/controls/QuorviNumberField";
import { QuorviSegmentedControl } from "../../../ui/controls/QuorviSegmentedControl";
import { useClickGuard } from "../../../ui/controls/useClickGuard";
import { ModalActions } from "../../../ui/modal/ModalActions";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import { DrawerField, useDrawerChoice } from "../../drawer/DrawerField";
import { listPaymentWallets } from "../../wallets/configuredWallets";
import { cashWallet } from "../../wallets/paymentWallets";
import type { DebtPanel } from "../debtPanel";
import { confirmDebtPayment } from "../operations/confirmDebtPayment";
import { getPaymentFigures } from "../operations/paymentFigures";
import type { DebtPaymentForm } from "../records/debtForms";
import type { FinanceDebtRecord } from "../records/debtRecord";
import { describePayment } from "./describePayment";
import { ExcessChoice } from "./ExcessChoice";
import { FinanceDestination } from "./FinanceDestination";
import { fillPaymentForm, type OpenDebtPayment } from "./openDebtPaymentDialog";
import { CAPITAL_REDUCTIONS } from "./overpayOptions";

/** Registers a payment that the store has made or received. */
export function DebtPaymentDialog({ panel }: { panel: DebtPanel }) {
  const { payment } = panel.windows;
  // The window state holds only the debt's id, so the record is looked up on each render and the
  // dialog works with the panel's current one.
  const record = panel.records.find(({ id }) => id === payment?.debtId);
  // Nothing is rendered without an open payment or when its record is no longer in the list. The
  // inner component exists only while both are there, so its hooks can count on them and a
  // reopened dialog starts with a new form.
  return payment && record && <OpenDialog panel={panel} record={record} payment={payment} />;
}

interface OpenDialogProps {
  panel: DebtPanel;
  record: FinanceDebtRecord;
  payment: OpenDebtPayment;
}

function OpenDialog({ panel, record, payment }: OpenDialogProps) {
  // The function runs only on the first render, so a record that changes while the dialog is open
  // doesn't overwrite what was typed.
  const [form, setForm] = useState(() => fillPaymentForm(record, payment));
  // Merging into the current form, not the one of this render, keeps two changes in a row from
  // undoing each other.
  const change = (fields: Partial<DebtPaymentForm>) => setForm((current) => ({ ...current, ...fields }));
  // The amount goes in as typed text. The result gives the parsed amount, the base that is due,
  // the excess above it and the maximum.
  const figures = getPaymentFigures(record, payment, form.amount);
  const isCharge = record.direction === "charge";
  // A drawer matters only when cash really moves in the finances: the record must affect them and
  // the chosen wallet must be the cash one. Any other wallet makes isCash false.
  const drawer = useDrawerChoice(panel.shell.drawers, {
    money: isCharge ? "arrives" : "leaves",
    amount: figures.amount,
    isCash: record.affectsFinance && form.walletId === cashWallet.id,
  });
  // The argument says whether the finances are touched. Submitting passes the record's own
  // setting, and the secondary button passes false. While pending is true the dialog can't be
  // closed and its buttons are held.
  const { pending, handleClick: confirm } = useClickGuard((applyToFinance: boolean) =>
    confirmDebtPayment(panel, { ...form, shiftId: drawer.shiftId }, applyToFinance),
  );
  // Such a payment gets its choice of reduction below the summary, but only if the record has
  // installments, as there is no plan to shorten or lower otherwise.
  const isForCapital = payment.kind === "capital";
  return (
    <QuorviModal
      isOpen
      onClose={() => !pending && panel.show({ payment: null })}
      title={isCharge ? "Recibir cobro" : isForCapital ? "Abono a capital" : "Registrar pago"}
      maxWidth="sm:max-w-3xl"
      backLayerId="finance:debt-payment"
      backLayerLabel={isCharge ? "Recibir cobro" : "Pago deuda"}
      backLayerPriority={950}
    >
      <CheckedForm
        tellsFaults
        onSubmit={() => confirm(record.affectsFinance)}
        className="flex min-h-full flex-col gap-4"
      >
        <div className="grid gap-4 *:min-w-0 md:grid-cols-2 md:items-start">
          <div className="flex flex-col gap-4">
            <QuorviNumberField
              mustBePositive
              isMoney
              isProposed
              label="Valor"
              placeholder="0"
              autoFocus={!form.amount}
              value={form.amount}
              onChange={({ target }) => change({ amount: target.value })}
            />
            <section aria-label="Resumen de aplicacion" className="rounded-card bg-surface-2 px-4 py-3">
              <h3 className="mb-1 font-medium text-small">Resumen de aplicacion</h3>
              {describePayment(record, payment, form, figures).map(([label, value]) => (
                <AmountLine key={label} label={label}>
                  <span className="text-ink">{value}</span>
                </AmountLine>
              ))}
            </section>
            {isForCapital && record.installmentsEnabled && <CapitalReduction form={form} change={change} />}
          </div>
          <div className="flex flex-col gap-4">
            <FinanceDestination
              record={record}
              wallets={listPaymentWallets(panel.shell.storeFinances)}
              installment={payment.installment}
              form={form}
              change={change}
            />
            <DrawerField {...drawer} />
            {record.installmentsEnabled && figures.excess > 0 && (
              <ExcessChoice record={record} payment={payment} figures={figures} form={form} change={change} />
            )}
          </div>
        </div>
        <PaymentActions
          record={record}
          isSaving={pending}
          onFill={() => change({ amount: String(roundMoney(figures.maximum) || form.amount) })}
          onConfirmWithoutFinance={() => confirm(false)}
        />
      </CheckedForm>
    </QuorviModal>
  );
}

interface CapitalReductionProps {
  form: DebtPaymentForm;
  /**
   * Takes only the fields that change; the dialog merges them into the rest of the form.
   */
  change: (fields: Partial<DebtPaymentForm>) => void;
}

/**
 * Writes overpayReduction, the same field that the menu for an excess uses. The summary reads it
 * too, so a new choice shows there at once.
 */
function CapitalReduction({ form, change }: CapitalReductionProps) {
  return (
    <div className="flex flex-col gap-2">
      <p className="font-medium">Este abono se aplicara netamente a capital.</p>
      <p className="text-muted text-small">
        La siguiente cuota se cobrara con normalidad; Quorvi ajustara el plan pendiente segun la opcion elegida.
      </p>
      <QuorviSegmentedControl
        aria-label="Aplicacion del abono"
        value={form.overpayReduction}
        onChange={(overpayReduction) => change({ overpayReduction })}
        options={CAPITAL_REDUCTIONS}
      />
    </div>
  );
}

interface PaymentActionsProps {
  record: FinanceDebtRecord;
  isSaving: boolean;
  /**
   * Puts the rounded maximum into the amount field. A maximum of zero leaves the typed amount as
   * it is.
   */
  onFill: () => void;
  onConfirmWithoutFinance: () => void;
}

/**
 * The buttons share a grid. The fill button appears only for a simple charge, and the submit
 * button then gives up its second column to make room for it.
 */
function PaymentActions({ record, isSaving, onFill, onConfirmWithoutFinance }: PaymentActionsProps) {
  const { affectsFinance } = record;
  const isCharge = record.direction === "charge";
  const isSimpleCharge = isCharge && record.mode === "simple";
  // A debt's label mentions the deduction only when the record affects the finances. A charge has
  // one label for both cases.
  const debtLabel = affectsFinance ? "Registrar y descontar" : "Registrar pago";
  return (
    <ModalActions className="mt-auto">
      {isSimpleCharge && (
        <QuorviSecondaryButton onClick={onFill} disabled={isSaving}>
          Total
        </QuorviSecondaryButton>
      )}
      <QuorviPrimaryButton type="submit" loading={isSaving} className={isSimpleCharge ? "" : "col-span-2"}>
        {isCharge ? "Recibir" : debtLabel}
      </QuorviPrimaryButton>
      {affectsFinance && (
        <QuorviSecondaryButton onClick={onConfirmWithoutFinance} disabled={isSaving} className="col-span-2">
          {isCharge ? "Ninguno, solo marcar recibido" : "Ninguno, no registrar pago en finanzas"}
        </QuorviSecondaryButton>
      )}
    </ModalActions>
  );
}
