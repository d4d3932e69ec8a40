import { Plus, Trash2 } from "lucide-react";
import { useState } from "react";
import { formatMoney } from "../../core/rules/money";
import { toText } from "../../core/rules/text";
import { AmountLine } from "../../ui/AmountLine";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { QuorviNumberField } from "../../ui/controls/QuorviNumberField";
import { QuorviSegmentedControl } from "../../ui/controls/QuorviSegmentedControl";
import { QuorviSwitch } from "../../ui/controls/QuorviToggles";
import { ModalActions } from "../../ui/modal/ModalActions";
import type { restaurantPaymentMethods } from "../settings/paymentSettings";
import {
  getTipBase,
  type PaymentRowDraft,
  readTypedPayment,
  roundAccountAmount,
  suggestTip,
  toAmountText,
  toPaymentParts,
} from "./accountAmounts";
import type { CheckPayment } from "./checkSettlement";
import type { AccountCheck } from "./restaurantAccount";

interface PaymentFormProps {
  check: AccountCheck & { balanceDue: number };
  methods: typeof restaurantPaymentMethods;
  tipPercent: number;
  isPaidOnReceipt: boolean;
  isByTransfer: boolean;
  busy: boolean;
  onPay: (payment: CheckPayment) => unknown;
}

/** Takes money for one check, by one means or several, and the tip that its guest wants to give. */
export function PaymentForm(props: PaymentFormProps) {
  const { check, methods, tipPercent, isPaidOnReceipt, isByTransfer, busy, onPay } = props;
  const usual = (methods.find(({ id }) => isByTransfer && id === "transfer") ?? methods[0])?.id ?? "cash";
  const suggestedTip = suggestTip(getTipBase(check), tipPercent, check.tipAmount);
  const [rows, setRows] = useState<PaymentRowDraft[]>([
    { method: usual, amount: toAmountText(check.balanceDue), reference: "" },
  ]);
  const [cashReceived, setCashReceived] = useState("");
  const [tipAccepted, setTipAccepted] = useState(false);
  const [typedTip, setTypedTip] = useState(toAmountText(suggestedTip));
  const tip = tipAccepted ? roundAccountAmount(typedTip) : 0;
  const typed = readTypedPayment({ balanceDue: check.balanceDue, tip, rows, cashReceived });
  const free = methods.filter(({ id }) => !rows.some(({ method }) => method === id));
  const isDisabled = busy || !typed.isCashEnough;

  const changeRow = (changed: PaymentRowDraft, changes: Partial<PaymentRowDraft>) =>
    setRows(rows.map((row) => (row === changed ? { ...row, ...changes } : row)));
  /** If a single method pays all that is due, it also pays the tip. */
  const changeTip = (isAccepted: boolean, text: string) => {
    const next = isAccepted ? roundAccountAmount(text) : 0;
    const [only, ...others] = rows;
    const isWhole = only && others.length === 0 && roundAccountAmount(only.amount) === typed.dueNow;
    if (isWhole) setRows([{ ...only, amount: toAmountText(roundAccountAmount(check.balanceDue + next)) }]);
    setTipAccepted(isAccepted);
    setTypedTip(text);
  };
  const pay = (settleViaPos: boolean) =>
    onPay({
      checkId: check.id,
      breakdown: toPaymentParts(rows),
      tipAccepted,
      tipAmount: tip,
      settleViaPos,
      cashReceived,
      change: typed.change,
    });

  return (
    <section aria-label="Medios de pago" className="flex flex-col gap-4">
      <div>
        <h3 className="font-semibold text-input">Medios de pago</h3>
        <p className="text-muted">Puedes registrar un abono o completar el saldo con uno o varios medios.</p>
      </div>
      {isPaidOnReceipt && (
        <p data-quorvi-payment-condition="on_receive" className="rounded-control bg-surface-2 px-3 py-2">
          Condición del pedido: pago al recibir. Registra el medio real entregado por el comensal; esta condición no
          cuenta como medio de pago.
        </p>
      )}
      {rows.map((row, place) => (
        <PaymentRow
          // biome-ignore lint/suspicious/noArrayIndexKey: a row's means changes while somebody walks through them by arrow keys
          key={place}
          row={row}
          place={place}
          methods={methods.filter(({ id }) => id === row.method || free.some((other) => other.id === id))}
          isOnly={rows.length === 1}
          onChange={(changes) => {
            changeRow(row, changes);
            if (changes.method) setCashReceived("");
          }}
          onRemove={() => setRows(rows.filter((other) => other !== row))}
        />
      ))}
      {typed.cash > 0 && (
        <div data-quorvi-restaurant-cash-change="true" className="grid grid-cols-2 gap-3 rounded-card bg-surface-2 p-3">
          <QuorviNumberField
            label="Efectivo recibido"
            allowDecimal
            isMoney
            placeholder={formatMoney(typed.cash)}
            value={cashReceived}
            error={!typed.isCashEnough && "El efectivo recibido no cubre la parte pagada en efectivo."}
            onChange={({ target }) => setCashReceived(toText(target.value))}
          />
          <p>
            <span className="text-muted text-small">Devuelta</span>
            <output className={`block font-bold text-amount tabular-nums ${typed.change < 0 ? "text-warn" : ""}`}>
              {formatMoney(Math.max(0, typed.change))}
            </output>
          </p>
        </div>
      )}
      {methods.length > 1 && (
        <QuorviSecondaryButton
          icon={Plus}
          disabled={free.length === 0}
          onClick={() => {
            const open = roundAccountAmount(typed.dueNow - typed.total);
            setRows([...rows, { method: free[0]?.id ?? usual, amount: toAmountText(open), reference: "" }]);
          }}
        >
          Agregar medio
        </QuorviSecondaryButton>
      )}
      <QuorviSwitch
        label="Propina voluntaria"
        description={`Sugerencia del restaurante: ${tipPercent}% · puedes rechazarla o cambiarla.`}
        checked={tipAccepted}
        onChange={({ target }) => changeTip(target.checked, typedTip || toAmountText(suggestedTip))}
      />
      {tipAccepted && (
        <QuorviNumberField
          label="Propina"
          allowDecimal
          isMoney
          isProposed
          value={typedTip}
          onChange={({ target }) => changeTip(true, toText(target.value))}
        />
      )}
      <div className="border-line border-t pt-3">
        <AmountLine label="Saldo + propina aceptada" className="items-center">
          <strong className="text-amount">{formatMoney(typed.dueNow)}</strong>
        </AmountLine>
        <AmountLine label="Pago registrado ahora">{formatMoney(typed.total)}</AmountLine>
      </div>
      <ModalActions>
        <QuorviSecondaryButton
          className="min-h-14"
          disabled={isDisabled || !typed.canRecord}
          onClick={() => pay(false)}
        >
          Registrar abono
        </QuorviSecondaryButton>
        <QuorviPrimaryButton
          className="min-h-14 text-input"
          disabled={isDisabled || !typed.canSettle}
          onClick={() => pay(true)}
        >
          Liquidar cuenta
        </QuorviPrimaryButton>
      </ModalActions>
      {!typed.canSettle && typed.total > 0 && (
        <p className="text-muted">
          Para liquidar la cuenta, los medios deben sumar exactamente el saldo y la propina aceptada.
        </p>
      )}
    </section>
  );
}

interface PaymentRowProps {
  row: PaymentRowDraft;
  place: number;
  methods: PaymentFormProps["methods"];
  isOnly: boolean;
  onChange: (changes: Partial<PaymentRowDraft>) => void;
  onRemove: () => void;
}

function PaymentRow({ row, place, methods, isOnly, onChange, onRemove }: PaymentRowProps) {
  return (
    <div className="flex flex-col gap-2">
      <QuorviSegmentedControl
        aria-label={`Medio de pago ${place + 1}`}
        value={row.method}
        onChange={(method) => onChange({ method, reference: "" })}
        options={methods.map(({ id, label }) => ({ value: id as string, label }))}
      />
      <div className="quorvi-field-row flex gap-2">
        <div className="min-w-0 flex-1">
          <QuorviNumberField
            label="Monto"
            placeholder="Monto"
            allowDecimal
            isMoney
            isProposed
            value={row.amount}
            onChange={({ target }) => onChange({ amount: toText(target.value) })}
          />
        </div>
        {row.method !== "cash" && (
          <QuorviTextField
            label={`Referencia del pago ${place + 1}`}
            placeholder="Opcional"
            maxLength={100}
            className="min-w-0 flex-1"
            value={row.reference}
            onChange={({ target }) => onChange({ reference: target.value })}
          />
        )}
        {!isOnly && (
          <QuorviSecondaryButton
            icon={Trash2}
            aria-label="Quitar medio"
            title="Quitar medio"
            onClick={onRemove}
            className="px-3"
          />
        )}
      </div>
    </div>
  );
}
