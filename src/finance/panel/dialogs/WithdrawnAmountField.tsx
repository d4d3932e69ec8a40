import { formatMoney, parseAmount } from "../../../core/rules/money";
import { QuorviNumberField } from "../../../ui/controls/QuorviNumberField";
import { isMoreThanShown } from "../operations/panelRecord";

interface WithdrawnAmountFieldProps {
  label: string;
  available: number;
  value: string;
  onChange: (amount: string) => void;
}

/** Asks for an amount to withdraw, which can't exceed the balance. */
export function WithdrawnAmountField({ label, available, value, onChange }: WithdrawnAmountFieldProps) {
  const amount = parseAmount(value);
  return (
    <QuorviNumberField
      mustBePositive
      autoFocus
      isMoney
      label={label}
      placeholder="0"
      fault={amount > 0 && isMoreThanShown(amount, available) ? `Hay ${formatMoney(available)}.` : undefined}
      value={value}
      onChange={({ target }) => onChange(target.value)}
    />
  );
}
