import { type ComponentProps, useState } from "react";
import { QuorviNumberField } from "../../ui/controls/QuorviNumberField";
import { QuorviCheckbox, QuorviSwitch } from "../../ui/controls/QuorviToggles";
import { type CatalogPaymentAdjustment, switchSurcharge, toBasisPoints, toFixedCop } from "./checkoutSettings";

interface SurchargeFieldsProps {
  adjustment: CatalogPaymentAdjustment;
  onChange: (adjustment: CatalogPaymentAdjustment) => void;
  restaurantMode: boolean;
  disabled: boolean;
}

/** What the store adds to the price for one gateway. It is saved with the other settings. */
export function SurchargeFields({ adjustment, onChange, restaurantMode, disabled }: SurchargeFieldsProps) {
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
        <SurchargeNumber
          label="Porcentaje"
          allowDecimal
          value={basisPoints / 100}
          read={(typed) => toBasisPoints(typed) / 100}
          onChange={(percent) => onChange({ ...adjustment, basisPoints: Math.round(percent * 100) })}
          disabled={disabled || !enabled}
        />
        <SurchargeNumber
          label="Cargo fijo COP"
          value={fixedCop}
          read={toFixedCop}
          onChange={(pesos) => onChange({ ...adjustment, fixedCop: pesos })}
          disabled={disabled || !enabled}
        />
      </div>
    </section>
  );
}

interface SurchargeNumberProps extends Omit<ComponentProps<typeof QuorviNumberField>, "value" | "onChange"> {
  value: number;
  /** What counts of a text that may still be half typed. */
  read: (typed: string) => number;
  onChange: (value: number) => void;
}

/** Shows what was typed until it is left: on the way to "2,5" lies "2,", which is the number 2. */
function SurchargeNumber({ value, read, onChange, ...field }: SurchargeNumberProps) {
  const [typed, setTyped] = useState<string>();
  return (
    <QuorviNumberField
      {...field}
      value={typed !== undefined && read(typed) === value ? typed : value}
      onChange={({ target }) => {
        setTyped(target.value);
        onChange(read(target.value));
      }}
      onBlur={() => setTyped(undefined)}
    />
  );
}
