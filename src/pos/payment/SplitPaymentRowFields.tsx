import { X } from "lucide-react";
import { formatMoney, formatPercent } from "../../core/rules/money";
import type { PaymentAllocation } from "../../sales/records/mixedPayment";
import { AmountLine } from "../../ui/AmountLine";
import { FIELD_STYLE } from "../../ui/controls/fieldStyle";
import { QuorviNumberInput } from "../../ui/controls/QuorviNumberInput";
import { useTransferAccount } from "./useTransferAccount";

interface SplitPaymentRowFieldsProps {
  share: PaymentAllocation;
  typed: string;
  onChange: (baseAmount: string) => void;
  onRemove: () => void;
  onChooseAccount: () => void;
}

/** One method's share of the payment, with a card's surcharge or a transfer's account. */
export function SplitPaymentRowFields({
  share: { method, surchargePercent, surchargeAmount, amount },
  typed,
  onChange,
  onRemove,
  onChooseAccount,
}: SplitPaymentRowFieldsProps) {
  return (
    <li className="py-2">
      <div className="flex items-center gap-2">
        <p className="min-w-0 flex-1 font-medium">{method}</p>
        <QuorviNumberInput
          isMoney
          isProposed
          aria-label={`Valor en ${method.toLowerCase()}`}
          // A method that was just added waits for its amount.
          autoFocus={!typed}
          placeholder="Valor"
          value={typed}
          onChange={({ target }) => onChange(target.value)}
          className={`${FIELD_STYLE} max-w-40 text-right tabular-nums`}
        />
        <button
          type="button"
          title={`Quitar ${method}`}
          aria-label={`Quitar ${method}`}
          onClick={onRemove}
          className="grid size-11 shrink-0 place-items-center rounded-control text-muted hover:bg-surface-2 hover:text-ink"
        >
          <X size={18} aria-hidden />
        </button>
      </div>
      {method === "Tarjeta" && (
        <p className="text-muted text-small">
          {surchargePercent > 0 ? `Recargo configurado: ${formatPercent(surchargePercent)}` : "Sin recargo configurado"}
        </p>
      )}
      {surchargeAmount > 0 && (
        <AmountLine label="Recargo tarjeta" className="text-muted text-small">
          +{formatMoney(surchargeAmount)} · cobra {formatMoney(amount)}
        </AmountLine>
      )}
      {method === "Transferencia" && <AccountLink onClick={onChooseAccount} />}
    </li>
  );
}

function AccountLink({ onClick }: { onClick: () => void }) {
  const { name } = useTransferAccount();
  return (
    <button type="button" onClick={onClick} className="min-h-9 text-left text-muted text-small pointer-coarse:min-h-11">
      Cuenta: {name} · <span className="text-ink underline">Cambiar</span>
    </button>
  );
}
