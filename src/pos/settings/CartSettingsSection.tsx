/*
 * Lays out the counter's settings as a stack of blocks, with a shorter stack while restaurantMode
 * is set. The blocks written below hold no state of their own: they show what is in values and
 * send an edit back through change as a partial object that carries only the edited key. Blocks
 * brought in from other modules get the section's props whole. A caller can also name a part in
 * askedPart, which brings the warehouse address into view once it is on the page.
 */
import type { MoneyValues } from "../../admin/settings/fields/moneySettings";
import { ChoiceSetting, FieldGrid, NumberSetting, SettingsBlock } from "../../admin/settings/SettingsFields";
import type { SettingsSectionProps } from "../../admin/settings/settingsSection";
import { ReceiptSettingsBlock } from "../../orders/receipts/ReceiptSettingsBlock";
import type { ReceiptValues } from "../../orders/receipts/receiptSettings";
import { RestaurantCounterSettings, type RestaurantCounterValues } from "../../restaurant/RestaurantCounterSettings";
import type { ShippingValues } from "../../shipping/settings/shippingSettings";
import { WarehouseOriginForm } from "../../shipping/settings/WarehouseOriginForm";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { QuorviSwitch } from "../../ui/controls/QuorviToggles";
import { CarrierSettings } from "./CarrierSettings";
import type { CartValues, ScannerMode } from "./cartSettings";

/**
 * One values object feeds blocks from several areas, so their value types are intersected here. A
 * block that reads or changes a new field needs that field in one of these types, or it won't
 * compile.
 */
type CartSectionProps = SettingsSectionProps<
  MoneyValues & ReceiptValues & CartValues & ShippingValues & RestaurantCounterValues & { countryCode: string }
>;

/** How the counter charges, prints and scans. */
export default function CartSettingsSection(props: CartSectionProps) {
  // Returning here means that surcharges, discounts, carriers, shipping rules, the warehouse
  // address and the scanner aren't mounted for a restaurant. Receipts and money stand in both
  // branches, so a change to either block shows up in both.
  if (props.restaurantMode) {
    return (
      <>
        <RestaurantCounterSettings {...props} />
        <ReceiptSettingsBlock {...props} />
        <CurrencyBlock {...props} />
      </>
    );
  }
  // The ref below is set only when askedPart is "bodega"; with another value or none it is
  // undefined and the page stays where it is.
  return (
    <>
      <SurchargeAndDiscounts {...props} />
      <ReceiptSettingsBlock {...props} />
      <CarrierSettings {...props} />
      <CurrencyBlock {...props} />
      <ShippingRules {...props} />
      <SettingsBlock
        ref={props.askedPart === "bodega" ? showAtOnce : undefined}
        title="Dirección de Bodega"
        text="Quorvi usa esta dirección como origen de cotizaciones y referencia para devoluciones. Las credenciales de proveedores nunca se guardan en el navegador."
      >
        <WarehouseOriginForm {...props} />
      </SettingsBlock>
      <ScannerBlock {...props} />
    </>
  );
}

/**
 * Kept outside the component so that the function is the same one on each render. React calls a
 * new ref function again after a render, so one written inline would pull the page back to the
 * warehouse with every edit. React can also pass null when the block goes away, hence the optional
 * call.
 */
const showAtOnce = (block: HTMLElement | null) => block?.scrollIntoView();

/**
 * The percentage stays visible and editable while the surcharge is switched off, so switching it
 * off sends cardSurchargeEnabled alone and leaves the number as it was. The same goes for the
 * manual discount and the numbers above it.
 */
function SurchargeAndDiscounts({ values, change }: CartSectionProps) {
  // The two kinds of control report differently: a switch hands over its event, so the new state
  // is read from target.checked, while NumberSetting hands over the entry itself, which goes on
  // without a range check here.
  return (
    <SettingsBlock title="Recargos y descuentos">
      <QuorviSwitch
        label="Recargo para pagos con tarjeta"
        checked={values.cardSurchargeEnabled}
        onChange={({ target }) => change({ cardSurchargeEnabled: target.checked })}
      />
      <FieldGrid>
        <NumberSetting
          label="Porcentaje de recargo (%)"
          placeholder="0"
          allowDecimal
          value={values.cardSurchargePercent}
          onChange={(cardSurchargePercent) => change({ cardSurchargePercent })}
        />
        <NumberSetting
          label="Maximo descuento a mostrar"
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
        <NumberSetting
          label="Máximo descuento del cajero"
          placeholder="20"
          value={values.cashierMaxDiscount}
          onChange={(cashierMaxDiscount) => change({ cashierMaxDiscount })}
        />
      </FieldGrid>
      <QuorviSwitch
        label="Descuento manual"
        checked={values.discountManualEnabled}
        onChange={({ target }) => change({ discountManualEnabled: target.checked })}
      />
    </SettingsBlock>
  );
}

/**
 * The const assertion keeps each value as the literal "comma" or "dot"; without it both would
 * widen to string and no longer fit a field that takes just these two.
 */
const SEPARATORS = [
  { value: "comma", label: "Coma" },
  { value: "dot", label: "Punto" },
] as const;

/**
 * Typing "cop" puts "COP" into values, because the code is raised to capitals before it is passed
 * on; the symbol is passed on as typed. The number of decimals and their separator are mounted
 * only while decimals are on, and switching them off sends just the switch, not a reset of the
 * two.
 */
function CurrencyBlock({ values, change }: CartSectionProps) {
  return (
    <SettingsBlock title="Dinero">
      <FieldGrid>
        <QuorviTextField
          id="store-currency"
          label="Moneda"
          placeholder="COP"
          maxLength={4}
          value={values.currencyCode}
          onChange={({ target }) => change({ currencyCode: target.value.toUpperCase() })}
        />
        <QuorviTextField
          id="store-currency-symbol"
          label="Simbolo de moneda"
          placeholder="$"
          maxLength={5}
          value={values.currencySymbol}
          onChange={({ target }) => change({ currencySymbol: target.value })}
        />
      </FieldGrid>
      <QuorviSwitch
        label="Activar decimales"
        checked={values.currencyDecimalsEnabled}
        onChange={({ target }) => change({ currencyDecimalsEnabled: target.checked })}
      />
      {values.currencyDecimalsEnabled && (
        <FieldGrid>
          <NumberSetting
            label="Cantidad de decimales"
            value={values.currencyDecimalPlaces}
            onChange={(currencyDecimalPlaces) => change({ currencyDecimalPlaces })}
          />
          <ChoiceSetting
            label="Separador decimal"
            value={values.currencyDecimalSeparator}
            options={SEPARATORS}
            onChange={(currencyDecimalSeparator) => change({ currencyDecimalSeparator })}
          />
        </FieldGrid>
      )}
    </SettingsBlock>
  );
}

/**
 * The two rules are independent: each switch sends its own key, so either can be on without the
 * other. The discount for free shipping isn't worked out here; this only records the choice.
 */
function ShippingRules({ values, change }: CartSectionProps) {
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

/**
 * These values have to be members of ScannerMode, since the picked one goes straight to choose.
 */
const SCANNER_OPTIONS = [
  { value: "qr", label: "QR" },
  { value: "barcode", label: "Barcode" },
  { value: "both", label: "Ambos" },
] as const;

function ScannerBlock({ values, change, showNotification }: CartSectionProps) {
  const choose = (scannerMode: ScannerMode) => {
    // The mode is passed on before the notice, so the notice doesn't hold up the choice or ask for
    // consent.
    change({ scannerMode });
    // Choosing "qr" or "barcode" ends here without a message; "both" alone goes on to the warning
    // about speed.
    if (scannerMode !== "both") return;
    showNotification(
      "Quorvi intentara detectar QR y codigos de barras al mismo tiempo. Esto puede ser un poco mas lento en camaras o celulares antiguos.",
    );
  };
  return (
    <SettingsBlock title="Scanner">
      <ChoiceSetting label="Modo del scanner" value={values.scannerMode} options={SCANNER_OPTIONS} onChange={choose} />
    </SettingsBlock>
  );
}
