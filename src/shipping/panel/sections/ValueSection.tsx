/*
 * Renders the fields for the declared value, the contents and the delivery type, and sends each
 * edit to `onChange`. The delivery options are built once when the module loads, so they don't
 * depend on the order. The label of the declared value does: it is worked out in each render by
 * comparing the form with the minimum computed from the order.
 */
import { LabelledField } from "../../../ui/controls/LabelledField";
import { QuorviTextField } from "../../../ui/controls/QuorviFields";
import { QuorviNumberField } from "../../../ui/controls/QuorviNumberField";
import { QuorviSelect } from "../../../ui/controls/QuorviSelect";
import { getDeclaredValueInfo } from "../../quotes/declaredValue";
import { envios99DeliveryTypes } from "../../quotes/deliveryTypes";
import { isOfficePickupEnabled } from "../../quotes/officePickup";
import { getEnvios99ContentsError } from "../../quotes/quoteChecks";
import type { Envios99QuoteForm } from "../../quotes/quoteForm";
import { isCartPreview, type ShippingOrder } from "../../quotes/shippingOrder";
import { PanelSection } from "../PanelParts";
import type { QuoteFormChange } from "../shippingPanelProps";

interface ValueSectionProps {
  order: ShippingOrder;
  form: Envios99QuoteForm;
  /**
   * Selects the option in place of `form.deliveryType`, which isn't read here. A choice is still
   * written to that field of the form, so the parent has to pass the matching value back for the
   * select to follow.
   */
  deliveryType: string;
  /**
   * Disables only the delivery type. The value and the contents can be edited meanwhile.
   */
  busy: boolean;
  onChange: QuoteFormChange;
}

/** Deliveries to villages aren't offered, because they have to be arranged on the carrier's own page from the start. */
const deliveryTypeOptions = envios99DeliveryTypes
  .filter(({ value }) => value !== "rural")
  .map(({ value, label, description }) =>
    value === "office" && !isOfficePickupEnabled
      ? {
          value,
          label,
          description: "Disponible únicamente desde el portal de 99envíos.",
          blockedMessage:
            "Esta opción puedes usarla directamente en el portal de 99envíos, y debes generar la guía desde allí. Actualmente esta opción no se puede usar desde Quorvi.",
        }
      : { value, label, description },
  );

/**
 * A cart preview is exempt from `mustBePositive`. The contents are checked in each render, and
 * `maxLength` limits only what is typed, so a longer text already in the form still reaches
 * `getEnvios99ContentsError` whole.
 */
export function ValueSection({ order, form, deliveryType, busy, onChange }: ValueSectionProps) {
  return (
    <PanelSection title="Valor y entrega">
      <div className="grid gap-3 sm:grid-cols-2">
        <QuorviNumberField
          isPesos
          mustBePositive={!isCartPreview(order)}
          label={isLeastDeclaredValue(order, form) ? "Valor declarado (Lo minimo)" : "Valor declarado"}
          value={form.valorDeclarado}
          onChange={({ target }) => onChange("valorDeclarado", target.value)}
        />
        <QuorviTextField
          label="Dice contener (máximo 30 caracteres)"
          maxLength={30}
          fault={getEnvios99ContentsError(form.diceContener)}
          value={form.diceContener}
          onChange={({ target }) => onChange("diceContener", target.value)}
        />
        <LabelledField label="Tipo de entrega">
          <QuorviSelect
            modalTitle="Tipo de entrega"
            wrapOptionLabels
            disabled={busy}
            value={deliveryType}
            options={deliveryTypeOptions}
            onChange={(value) => onChange("deliveryType", value)}
          />
        </LabelledField>
      </div>
    </PanelSection>
  );
}

/** Returns true when the value is the carriers' minimum, because the goods of the cart are worth less. */
function isLeastDeclaredValue(order: ShippingOrder, form: Envios99QuoteForm): boolean {
  // Both come from the order alone, so `minimumApplied` stays true after the person types another
  // value. That is why the form is compared as well.
  const { minimumApplied, declaredValue } = getDeclaredValueInfo(order);
  // With a minimum of 10000, "10000.4" rounds to 10000 and gives true, while "12000" gives false.
  // Text that isn't a number becomes NaN, which equals nothing.
  return isCartPreview(order) && minimumApplied && Math.round(Number(form.valorDeclarado)) === declaredValue;
}
