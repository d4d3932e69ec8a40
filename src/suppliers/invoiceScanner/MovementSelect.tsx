import { LabelledField } from "../../ui/controls/LabelledField";
import { QuorviNativeSelect } from "../../ui/controls/QuorviSelect";
import { type InvoiceDirection, invoiceDirections } from "../invoiceReader/limits";

interface MovementSelectProps {
  texts: { movementLabel: string; inboundDirection: string; outboundDirection: string };
  value: InvoiceDirection;
  onChange: (direction: InvoiceDirection) => void;
  disabled: boolean;
  className?: string;
}

/** Chooses whether the goods of an invoice come in or leave. */
export function MovementSelect({ texts, value, onChange, disabled, className }: MovementSelectProps) {
  const { INBOUND, OUTBOUND } = invoiceDirections;
  return (
    <LabelledField label={texts.movementLabel} className={className}>
      <QuorviNativeSelect
        aria-label={texts.movementLabel}
        value={value}
        disabled={disabled}
        onChange={({ target }) => onChange(target.value === OUTBOUND ? OUTBOUND : INBOUND)}
      >
        <option value={INBOUND}>{texts.inboundDirection}</option>
        <option value={OUTBOUND}>{texts.outboundDirection}</option>
      </QuorviNativeSelect>
    </LabelledField>
  );
}
