/*
 * Decides what the person may choose about the finances for one payment. A record outside the
 * finances gets a sentence and no fields at all. Otherwise the wallet can be picked, and above it
 * stands either the balance fixed by the record or a choice that fits a debt or a charge. All
 * choices are written to the dialog's form through change, so nothing is kept here.
 */
import { formatMoney } from "../../../core/rules/money";
import { QuorviNumberField } from "../../../ui/controls/QuorviNumberField";
import { QuorviRadioRows } from "../../../ui/controls/QuorviRadioRows";
import { QuorviSegmentedControl } from "../../../ui/controls/QuorviSegmentedControl";
import type { PaymentAccount } from "../../wallets/paymentWallets";
import { WalletField } from "../../wallets/WalletField";
import type { DebtPaymentForm } from "../records/debtForms";
import { chargeIncomeSources, creditChargeIncomeSources, debtPaymentSources } from "../records/debtOptions";
import type { DebtInstallment, FinanceDebtRecord } from "../records/debtRecord";
import { getInstallmentRest } from "../records/loanSchedule";

interface FinanceDestinationProps {
  record: FinanceDebtRecord;
  wallets: readonly PaymentAccount[];
  /**
   * Null when the payment isn't tied to an installment; the hint for credits then shows zeros.
   */
  installment: DebtInstallment | null;
  form: DebtPaymentForm;
  change: (fields: Partial<DebtPaymentForm>) => void;
}

/**
 * Chooses the account and the balance that pay the debt, or that receive the money. Some records fix the balance, others ask each
 * time.
 */
export function FinanceDestination(props: FinanceDestinationProps) {
  const { record, wallets, form, change } = props;
  // Returning here also leaves out the wallet, as no account takes part in such a payment.
  if (!record.affectsFinance) {
    return (
      <p className="text-muted text-small">
        {record.direction === "charge"
          ? "Este cobro no afecta finanzas de Quorvi. Se guardara solo como cuota recibida."
          : "Esta deuda no afecta finanzas de Quorvi. Se guardara solo como pago registrado."}
      </p>
    );
  }
  return (
    <>
      <BalanceChoice {...props} />
      <WalletField
        money={record.direction === "charge" ? "arrives" : "leaves"}
        wallets={wallets}
        value={form.walletId}
        onChange={(walletId) => change({ walletId })}
      />
    </>
  );
}

function BalanceChoice(props: FinanceDestinationProps) {
  const { record, form, change } = props;
  // Asked first, because a record with a fixed balance shows it for debts and charges alike. The
  // form's source was then already set when the dialog filled it, so there is nothing to pick.
  if (record.financeApplication !== "ask") return <ConfiguredDestination record={record} />;
  if (record.direction === "charge") return <IncomeChoice {...props} />;
  return (
    <QuorviSegmentedControl
      label="Aplicacion en finanzas"
      value={form.source}
      onChange={(source) => change({ source })}
      options={listOptions(debtPaymentSources)}
    />
  );
}

function ConfiguredDestination({ record }: Pick<FinanceDestinationProps, "record">) {
  const { financeApplication, direction, mode, interestAsProfit } = record;
  // Interest is parted from the capital only for a charge on credit that counts interest as
  // profit. A debt, or a simple charge, is labelled plain "Capital" even if interestAsProfit is
  // set.
  const splitsInterest = direction === "charge" && mode === "credit" && interestAsProfit;
  const capitalLabel = splitsInterest ? "Capital e intereses a ganancias" : "Capital";
  // The label for profit wins over the split, just as "all_profit" comes before "capital_interest"
  // when the form is filled.
  return (
    <div>
      <p className="text-muted text-small">Aplicacion configurada</p>
      <p className="font-medium">{financeApplication === "profit" ? "Ganancias" : capitalLabel}</p>
      <p className="text-muted text-small">Este destino se definio al configurar el credito.</p>
    </div>
  );
}

/**
 * The two amount fields appear only for the source "split". They are kept as typed text in the
 * form, and picking another source hides them without emptying them.
 */
function IncomeChoice({ record, installment, form, change }: FinanceDestinationProps) {
  // Credits have their own list of sources, and only they show the capital and interest of the
  // installment.
  const isCredit = record.mode === "credit";
  // Takes what is left of the installment, not its planned amounts, so an earlier part payment
  // lowers the figures in the hint.
  const { capital, interest } = installment ? getInstallmentRest(installment) : { capital: 0, interest: 0 };
  return (
    <div className="flex flex-col gap-2">
      <QuorviRadioRows
        name="debt-payment-source"
        label="Ingreso a finanzas"
        value={form.source}
        onChange={(source) => change({ source })}
        options={listOptions(isCredit ? creditChargeIncomeSources : chargeIncomeSources)}
      />
      {form.source === "split" && (
        <div className="grid grid-cols-2 gap-2">
          <QuorviNumberField
            isMoney
            label="Capital"
            placeholder="0"
            value={form.splitCapital}
            onChange={({ target }) => change({ splitCapital: target.value })}
          />
          <QuorviNumberField
            isMoney
            label="Ganancias"
            placeholder="0"
            value={form.splitProfit}
            onChange={({ target }) => change({ splitProfit: target.value })}
          />
        </div>
      )}
      {isCredit && (
        <p className="text-muted text-small tabular-nums">
          Capital de esta cuota: {formatMoney(capital)} · Intereses: {formatMoney(interest)}
        </p>
      )}
    </div>
  );
}

/**
 * The options come out in the order in which the labels are written in their object, so reordering
 * those labels reorders the choices on screen.
 */
const listOptions = (labels: Readonly<Record<string, string>>) =>
  Object.entries(labels).map(([value, label]) => ({ value, label }));
