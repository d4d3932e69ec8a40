/*
 * Shows a checkbox and, once it is ticked, a field for the guide's price. It keeps no state: each
 * edit goes to onChange as a whole new form value, which the parent has to pass back in.
 */
import { QuorviNumberField } from "../../ui/controls/QuorviNumberField";
import { QuorviCheckbox } from "../../ui/controls/QuorviToggles";
import type { GuideCostForm } from "./guideCost";

interface GuideCostFieldProps {
  value: GuideCostForm;
  /** See `findGuidePayer`. */
  walletId: string;
  onChange: (value: GuideCostForm) => void;
}

/** Asks what the carrier has kept for a guide that earns nothing. */
export function GuideCostField({ value, walletId, onChange }: GuideCostFieldProps) {
  // Unticking hides the price but keeps its text, so ticking again brings it back. Meanwhile
  // readGuideCost counts it as 0.
  return (
    <>
      <QuorviCheckbox
        label="La transportadora cobró esta guía"
        checked={value.isCharged}
        onChange={({ target }) => onChange({ ...value, isCharged: target.checked })}
      />
      {value.isCharged && (
        <QuorviNumberField
          isMoney
          mustBePositive
          label="Precio de la guía"
          hint={`Se descuenta de la ganancia y ${walletId ? "de la cuenta en que pagó el cliente" : "del saldo contra entrega"}.`}
          value={value.amount}
          onChange={({ target }) => onChange({ ...value, amount: target.value })}
        />
      )}
    </>
  );
}
