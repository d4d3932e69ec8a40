/*
 * Shows whether card payments carry a surcharge and at what percentage. Both come from values and
 * go back through change; no amount is calculated here.
 */
import type { Ref } from "react";
import { NumberSetting, SettingsBlock } from "../../store-settings/SettingsFields";
import { QuorviSwitch } from "../../ui/controls/QuorviToggles";
import type { CartBlockProps } from "./cartBlock";

/**
 * The ref is taken as a plain prop and passed to the block, so a parent can reach it, for example
 * to scroll there.
 */
export function SurchargeSettings({ ref, values, change }: CartBlockProps & { ref?: Ref<HTMLElement> }) {
  return (
    <SettingsBlock ref={ref} title="Pagos con tarjeta">
      <QuorviSwitch
        label="Recargo para pagos con tarjeta"
        checked={values.cardSurchargeEnabled}
        onChange={({ target }) => change({ cardSurchargeEnabled: target.checked })}
      />
      <NumberSetting
        label="Porcentaje de recargo (%)"
        placeholder="0"
        allowDecimal
        value={values.cardSurchargePercent}
        onChange={(cardSurchargePercent) => change({ cardSurchargePercent })}
      />
    </SettingsBlock>
  );
}
