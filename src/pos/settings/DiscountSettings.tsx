/*
 * Shows the discount limits, the step between discounts and the switch for manual discounts. It
 * holds no state: what it shows comes from values, and each edit goes out through change under its
 * own key.
 */
import { FieldGrid, NumberSetting, SettingsBlock } from "../../store-settings/SettingsFields";
import { QuorviSwitch } from "../../ui/controls/QuorviToggles";
import type { CartBlockProps } from "./cartBlock";

/**
 * No range is enforced while typing; cartSettings passes these entries through clampEntry when it
 * writes them. Both maximums accept decimals, the step is left without allowDecimal.
 */
export function DiscountSettings({ values, change }: CartBlockProps) {
  // The cashier's maximum stays in view whether manual discounts are on or off, so flipping that
  // switch leaves the number untouched.
  return (
    <SettingsBlock title="Descuentos">
      <FieldGrid>
        <NumberSetting
          label="Maximo descuento a mostrar"
          allowDecimal
          placeholder="25"
          value={values.discountMaxVisible}
          onChange={(discountMaxVisible) => change({ discountMaxVisible })}
        />
        <NumberSetting
          label="Descuentos en multiplos de"
          placeholder="5"
          value={values.discountStep}
          onChange={(discountStep) => change({ discountStep })}
        />
      </FieldGrid>
      <QuorviSwitch
        label="Descuento manual"
        checked={values.discountManualEnabled}
        onChange={({ target }) => change({ discountManualEnabled: target.checked })}
      />
      <NumberSetting
        label="Máximo descuento del cajero"
        allowDecimal
        placeholder="20"
        value={values.cashierMaxDiscount}
        onChange={(cashierMaxDiscount) => change({ cashierMaxDiscount })}
      />
    </SettingsBlock>
  );
}
