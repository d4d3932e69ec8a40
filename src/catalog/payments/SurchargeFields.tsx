/*
 * Edits one gateway's surcharge without holding any state: each change hands a new adjustment to
 * onChange, and the result comes back as a prop. The switch goes through switchSurcharge, which
 * drops an earlier agreement, so the checkbox has to be ticked again. Turning the surcharge off
 * keeps the amounts and only disables their fields.
 */
import { getCurrencySettings } from "../../core/rules/money";
import { QuorviCheckbox, QuorviSwitch } from "../../ui/controls/QuorviToggles";
import { TypedNumberField } from "../../ui/controls/TypedNumberField";
import { type CatalogPaymentAdjustment, switchSurcharge, toBasisPoints, toFixedCop } from "./checkoutSettings";

interface SurchargeFieldsProps {
  adjustment: CatalogPaymentAdjustment;
  /**
   * Expects the complete adjustment and not just the changed field, which is why the handlers
   * spread the current one first.
   */
  onChange: (adjustment: CatalogPaymentAdjustment) => void;
  restaurantMode: boolean;
  /**
   * Set when the user can't manage payments or the gateway takes no surcharge. The amounts are
   * also locked while the surcharge is off.
   */
  disabled: boolean;
}

/** The surcharge for payments with one gateway. It is saved with the other settings. */
export function SurchargeFields({ adjustment, onChange, restaurantMode, disabled }: SurchargeFieldsProps) {
  // The defaults cover a gateway without an entry, which arrives as {}. Basis points are shown as
  // a percentage, so 250 appears as 2.5. On the way back, 2.55 * 100 gives slightly less than 255
  // in floating point, so the product is rounded.
  const { enabled = false, acknowledgementAccepted = false, basisPoints = 0, fixedCop = 0 } = adjustment;
  return (
    <section aria-label="Proteger ingreso" className="flex flex-col gap-3 border-line border-t pt-4">
      <QuorviSwitch
        label="Proteger ingreso"
        description={
          restaurantMode
            ? "El comensal o cliente verá el total final antes de pagar."
            : "El cliente vera el total final antes de pagar."
        }
        checked={enabled}
        disabled={disabled}
        onChange={({ target }) => onChange(switchSurcharge(adjustment, target.checked))}
      />
      {enabled && (
        <QuorviCheckbox
          label="Revise las condiciones de mi pasarela y acepto informar este ajuste antes del pago."
          checked={acknowledgementAccepted}
          disabled={disabled}
          onChange={({ target }) => onChange({ ...adjustment, acknowledgementAccepted: target.checked })}
        />
      )}
      <div className="grid grid-cols-2 gap-3">
        <TypedNumberField
          label="Porcentaje"
          allowDecimal
          value={basisPoints / 100}
          read={(typed) => toBasisPoints(typed) / 100}
          onChange={(percent) => onChange({ ...adjustment, basisPoints: Math.round(percent * 100) })}
          disabled={disabled || !enabled}
        />
        {/* The fixed amount only applies to stores with Colombian pesos. */}
        {getCurrencySettings().currencyCode === "COP" && (
          <TypedNumberField
            label="Cargo fijo COP"
            isPesos
            value={fixedCop}
            read={toFixedCop}
            onChange={(pesos) => onChange({ ...adjustment, fixedCop: pesos })}
            disabled={disabled || !enabled}
          />
        )}
      </div>
    </section>
  );
}
