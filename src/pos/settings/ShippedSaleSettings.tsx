/*
 * Holds the two rules for sales that are shipped: whether a customer is required, and whether
 * shipping is free. The block records the choices through change and applies neither.
 */
import { SettingsBlock } from "../../store-settings/SettingsFields";
import { QuorviSwitch } from "../../ui/controls/QuorviToggles";
import type { CartBlockProps } from "./cartBlock";

/**
 * Each switch sends only its own key, so flipping one can't carry an outdated value of the other
 * along with it.
 */
export function ShippedSaleSettings({ values, change }: CartBlockProps) {
  return (
    <SettingsBlock title="Ventas con envío">
      <QuorviSwitch
        label="Exigir cliente cuando la venta tenga envio"
        description="Si Envio esta marcado, el carrito pedira seleccionar o crear cliente antes de procesar."
        checked={values.requireCustomerForShipping}
        onChange={({ target }) => change({ requireCustomerForShipping: target.checked })}
      />
      <QuorviSwitch
        label="Envíos gratis"
        description="Cuando el carrito tenga envío, Quorvi aplica el descuento equivalente sobre los productos para que el envío no aumente el total."
        checked={values.freeShippingEnabled}
        onChange={({ target }) => change({ freeShippingEnabled: target.checked })}
      />
    </SettingsBlock>
  );
}
