import { formatMoney } from "../../../core/rules/money";
import { AmountLine } from "../../../ui/AmountLine";
import { SavingFormDialog } from "../../../ui/modal/SavingFormDialog";
import type { SuppliersText } from "../suppliersText";

/** A payment that is more than the debt, or for which the store doesn't seem to have enough money. */
export interface DoubtfulPayment {
  requested: number;
  /** The amount that would be paid. It is never more than the debt. */
  amount: number;
  /** What is left of the requested amount after that. */
  rest: number;
  /** The store's money, where it is too little. */
  available?: number;
}

interface PaymentConfirmationProps {
  texts: SuppliersText;
  supplierName: string;
  payment: DoubtfulPayment;
  /** Whether the store owes this supplier something else, which the rest can pay. */
  hasNextDebt: boolean;
  confirm: () => Promise<void>;
  onClose: () => void;
}

export function PaymentConfirmation(props: PaymentConfirmationProps) {
  const { texts, supplierName, payment, hasNextDebt, confirm, onClose } = props;
  const { requested, amount, rest, available } = payment;
  return (
    <SavingFormDialog
      title="Confirmar pago"
      backLayerId="suppliers:payment:insufficient-funds"
      backLayerPriority={950}
      cancelLabel="Volver y ajustar"
      submitLabel="Registrar de todos modos"
      actionsClassName="max-sm:grid-cols-2"
      save={confirm}
      onClose={onClose}
    >
      {available !== undefined && (
        <div role="alert" className="rounded-card bg-warn-ground px-4 py-3 text-warn">
          <p className="font-semibold">Disponible insuficiente</p>
          <p>{texts.insufficientFundsConfirmation}</p>
        </div>
      )}
      <div className="rounded-card bg-surface-2 px-4 py-3">
        <p className="wrap-anywhere mb-1 font-semibold text-input">{supplierName}</p>
        {available !== undefined && <AmountLine label="Disponible">{formatMoney(available)}</AmountLine>}
        <AmountLine label="Pago a registrar" className="font-semibold">
          {formatMoney(amount)}
        </AmountLine>
      </div>
      {rest > 0 && (
        <p>
          Escribiste {formatMoney(requested)}; Quorvi registrará como máximo el saldo pendiente de {formatMoney(amount)}
          .{" "}
          {hasNextDebt
            ? `Con los ${formatMoney(rest)} restantes se abre la siguiente deuda con este proveedor.`
            : `Los ${formatMoney(rest)} restantes no quedan registrados.`}
        </p>
      )}
      <p className="text-muted text-small">
        Si vuelves, el monto y la nota seguirán en el formulario para que puedas ajustarlos.
      </p>
    </SavingFormDialog>
  );
}
