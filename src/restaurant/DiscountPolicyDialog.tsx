/*
 * Edits whether the restaurant gives discounts and the limits that go with them. Every control
 * shows a value from outside and reports its change immediately, so closing the dialog neither
 * saves nor discards anything. The main switch is stored within the restaurant's payment settings,
 * but the limits are separate keys of the same form.
 */
import { FieldGrid, NumberSetting } from "../store-settings/SettingsFields";
import { QuorviSwitch } from "../ui/controls/QuorviToggles";
import { QuorviModal } from "../ui/modal/QuorviModal";
import { COUNTER_DIALOG, type CounterDialogProps } from "./counterDialog";
import { changeRestaurantPayments, normalizeRestaurantPaymentSettings } from "./settings/paymentSettings";

/** Whether the counter may take something off, and how much of it without asking. */
export function DiscountPolicyDialog({ values, change, onClose }: CounterDialogProps) {
  const { restaurant } = values;
  // Read through the normalizing function, as the stored restaurant may not have any payment
  // settings yet.
  const { discountsEnabled } = normalizeRestaurantPaymentSettings(restaurant);
  return (
    <QuorviModal
      {...COUNTER_DIALOG}
      isOpen
      onClose={onClose}
      title="Descuentos y autorizaciones"
      backLayerId="admin:restaurant:discount-policy"
    >
      <QuorviSwitch
        label="Permitir descuentos en restaurante"
        description="Al desactivarlo, Caja no verá controles para aplicar nuevos descuentos. Los descuentos históricos se conservan."
        checked={discountsEnabled}
        onChange={({ target }) =>
          change({ restaurant: changeRestaurantPayments(restaurant, { discountsEnabled: target.checked }) })
        }
      />
      {discountsEnabled && <DiscountLimits values={values} change={change} />}
    </QuorviModal>
  );
}

/**
 * Shown only while discounts are on. Switching them off changes that one flag and leaves the
 * numbers alone, so the same limits reappear later. Each field passes on just its own key, and the
 * placeholders are hints, not values that get stored when a field is left empty.
 */
function DiscountLimits({ values, change }: Pick<CounterDialogProps, "values" | "change">) {
  return (
    <>
      <FieldGrid>
        <NumberSetting
          label="Máximo visible (%)"
          allowDecimal
          placeholder="25"
          value={values.discountMaxVisible}
          onChange={(discountMaxVisible) => change({ discountMaxVisible })}
        />
        <NumberSetting
          label="Incrementos de (%)"
          placeholder="5"
          value={values.discountStep}
          onChange={(discountStep) => change({ discountStep })}
        />
        <NumberSetting
          label="Máximo autorizado para Caja (%)"
          allowDecimal
          placeholder="20"
          value={values.cashierMaxDiscount}
          onChange={(cashierMaxDiscount) => change({ cashierMaxDiscount })}
        />
      </FieldGrid>
      <QuorviSwitch
        label="Permitir porcentaje manual"
        description="Caja podrá escribir un porcentaje dentro de su límite; valores superiores siguen el flujo de autorización."
        checked={values.discountManualEnabled}
        onChange={({ target }) => change({ discountManualEnabled: target.checked })}
      />
    </>
  );
}
