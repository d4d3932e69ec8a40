import { type ComponentProps, useState } from "react";
import { QuorviNumberField } from "../../../ui/controls/QuorviNumberField";
import { toNullableNumber } from "../../invoiceReader/draftLine";

interface InvoiceAmountFieldProps extends Omit<ComponentProps<typeof QuorviNumberField>, "value" | "onChange"> {
  value: number | null;
  onChange: (amount: number | null) => void;
}

/**
 * Edits an amount of the draft, which gets a number with each key. The field keeps the typed text, such as "12,", as
 * long as it means that number.
 */
export function InvoiceAmountField({ value, onChange, ...field }: InvoiceAmountFieldProps) {
  const [typed, setTyped] = useState("");
  return (
    <QuorviNumberField
      {...field}
      allowDecimal
      // An amount that was read with a minus shows it. Otherwise nobody would see what is wrong.
      allowNegative
      value={toNullableNumber(typed) === value ? typed : (value ?? "")}
      onChange={({ target }) => {
        setTyped(target.value);
        onChange(toNullableNumber(target.value));
      }}
      onBlur={() => setTyped("")}
    />
  );
}
