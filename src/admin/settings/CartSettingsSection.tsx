import { isColombiaStore } from "../../core/rules/storeCountry";
import { ReceiptSettingsBlock } from "../../orders/receiptSettings/ReceiptSettingsBlock";
import type { ReceiptValues } from "../../orders/receiptSettings/receiptSettings";
import { CarrierSettings } from "../../pos/settings/CarrierSettings";
import { CurrencyBlock, DecimalsBlock } from "../../pos/settings/CurrencySettings";
import type { CartValues } from "../../pos/settings/cartSettings";
import { DiscountSettings } from "../../pos/settings/DiscountSettings";
import { Envios99Settings } from "../../pos/settings/Envios99Settings";
import { ScannerSettings } from "../../pos/settings/ScannerSettings";
import { ShippedSaleSettings } from "../../pos/settings/ShippedSaleSettings";
import { SurchargeSettings } from "../../pos/settings/SurchargeSettings";
import type { RestaurantCounterValues } from "../../restaurant/counterDialog";
import { RestaurantCounterSettings } from "../../restaurant/RestaurantCounterSettings";
import type { ShippingValues } from "../../shipping/settings/shippingSettings";
import { WarehouseOriginForm } from "../../shipping/settings/WarehouseOriginForm";
import type { MoneyValues } from "../../store-settings/moneySettings";
import { SettingsBlock } from "../../store-settings/SettingsFields";
import type { SettingsSectionProps } from "../../store-settings/settingsSection";

type CartSectionProps = SettingsSectionProps<
  MoneyValues & ReceiptValues & CartValues & ShippingValues & RestaurantCounterValues & { countryCode: string }
>;

/** Edits how the counter charges, prints and scans. */
export default function CartSettingsSection(props: CartSectionProps) {
  return props.restaurantMode ? <RestaurantCounter {...props} /> : <ShopCounter {...props} />;
}

function RestaurantCounter(props: CartSectionProps) {
  return (
    <>
      <SectionHeading
        title="Caja y cobros"
        text="Configura comprobantes, moneda, cobros y límites de descuento para las cuentas del restaurante."
      />
      <RestaurantCounterSettings
        {...props}
        key={props.askedPart}
        openAtFirst={props.askedPart === "recargo" ? "payments" : undefined}
      />
      <ReceiptSettingsBlock {...props} />
      <CurrencyBlock {...props} />
      <DecimalsBlock {...props} />
    </>
  );
}

function ShopCounter(props: CartSectionProps) {
  const { values, askedPart } = props;
  return (
    <>
      <SectionHeading title="Carrito" text="Moneda, recargos, scanner, descuentos y origen logistico." />
      <ReceiptSettingsBlock {...props} />
      <CarrierSettings {...props} />
      {isColombiaStore(values.countryCode) && <Envios99Settings {...props} />}
      <CurrencyBlock {...props} />
      <ShippedSaleSettings {...props} />
      <SettingsBlock
        ref={askedPart === "bodega" ? showAtOnce : undefined}
        title="Dirección de Bodega"
        text="Quorvi usa esta dirección como origen de cotizaciones y referencia para devoluciones. Las credenciales de proveedores nunca se guardan en el navegador."
      >
        <WarehouseOriginForm {...props} />
      </SettingsBlock>
      <DecimalsBlock {...props} />
      <ScannerSettings {...props} />
      <SurchargeSettings ref={askedPart === "recargo" ? showAtOnce : undefined} {...props} />
      <DiscountSettings {...props} />
    </>
  );
}

const showAtOnce = (block: HTMLElement | null) => block?.scrollIntoView();

function SectionHeading({ title, text }: { title: string; text: string }) {
  return (
    <header>
      <h3 className="font-semibold text-title">{title}</h3>
      <p className="mt-1 text-muted">{text}</p>
    </header>
  );
}
