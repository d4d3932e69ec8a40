/*
 * Offers two switches for the payment notices that buyers see. Each reads one boolean from the
 * settings and sends back a patch with that key alone, so the two are independent and can both be
 * on.
 */
import { SettingsBlock } from "../../store-settings/SettingsFields";
import { QuorviSwitch } from "../../ui/controls/QuorviToggles";
import type { CatalogBlockProps } from "./catalogBlock";

/** Notices in the catalog that tell buyers how they can pay. */
export function PaymentSignals({ values, change }: CatalogBlockProps) {
  // Unlike the switch for pickup, these don't look at `catalogEnabled`, so they can be set while
  // the catalog is off.
  return (
    <SettingsBlock
      title="Confianza y medios de pago"
      text="Muestra estas señales al final de las categorías y del detalle de cada producto."
    >
      <QuorviSwitch
        id="catalog-show-all-payment-methods"
        label="Aceptamos todos los medios de pago"
        description="Muestra tarjetas, transferencias, billeteras y efectivo como opciones aceptadas por la tienda."
        checked={values.catalogShowAllPaymentMethods}
        onChange={({ target }) => change({ catalogShowAllPaymentMethods: target.checked })}
      />
      <QuorviSwitch
        id="catalog-show-cash-on-delivery"
        label="Recibimos pagos contra entrega"
        description="Destaca que el cliente puede pagar al recibir cuando esta modalidad esté disponible para su entrega."
        checked={values.catalogShowCashOnDelivery}
        onChange={({ target }) => change({ catalogShowCashOnDelivery: target.checked })}
      />
    </SettingsBlock>
  );
}
