/*
 * Renders the settings block that switches the wholesale catalog on and sets its link, prices and
 * online payments. It holds no state: the form's values come in through the props, and each
 * control hands a partial patch to `change`. The link, price and payment parts are rendered only
 * while the wholesale switch is on. Their error messages come from checks that look at the whole
 * form, so a value is judged together with the switches and the mode around it.
 */
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { WHOLESALE_PRICING_MODES, type WholesalePricingMode } from "../../goods/model/wholesaleSettings";
import { NumberSetting, SettingsBlock } from "../../store-settings/SettingsFields";
import { CopyButton } from "../../ui/controls/CopyButton";
import { NewTabLink } from "../../ui/controls/NewTabLink";
import { QuorviSegmentedControl } from "../../ui/controls/QuorviSegmentedControl";
import { QuorviCheckbox, QuorviSwitch } from "../../ui/controls/QuorviToggles";
import { getStoreWholesaleUrl, withOwnLinks } from "../buyerLinks";
import type { CatalogBlockProps } from "./catalogBlock";
import { hasWrongDiscount, hasWrongMinimum } from "./catalogWholesaleSettings";

const { GLOBAL_DISCOUNT, PER_PRODUCT } = WHOLESALE_PRICING_MODES;

/**
 * The values go into the form as they are and are compared with the modes below, so only the
 * labels can be reworded freely.
 */
const pricingModes = [
  { value: PER_PRODUCT, label: "Por producto" },
  { value: GLOBAL_DISCOUNT, label: "Descuento global" },
];

/** The settings of the second catalog, which only shows products that are sold wholesale. */
export function WholesaleSection(props: CatalogBlockProps) {
  const { values, change } = props;
  return (
    <SettingsBlock title="Catalogo mayorista">
      <QuorviSwitch
        label="Habilitar catalogo mayorista"
        description="Publica solo los productos marcados para venta mayorista."
        checked={values.catalogWholesaleEnabled}
        disabled={!values.catalogEnabled}
        onChange={({ target }) => change({ catalogWholesaleEnabled: target.checked })}
      />
      {values.catalogWholesaleEnabled && (
        <>
          <WholesaleLink {...props} />
          <WholesalePrices {...props} />
          <WholesalePayments {...props} />
        </>
      )}
    </SettingsBlock>
  );
}

/**
 * Computes the address from `store` and the data owner, not from the form's `values`, and uses the
 * same string for the text, the copy button and the link, so that the three can't differ.
 */
function WholesaleLink({ store }: CatalogBlockProps) {
  const address = getStoreWholesaleUrl(withOwnLinks(store), getAccountDataOwner());
  return (
    <div>
      <p className="font-medium text-small">Link del catalogo mayorista</p>
      <p className="font-mono text-small">{address}</p>
      <div className="mt-2 flex flex-wrap gap-2">
        <CopyButton text={address} title="Copiar link mayorista" copiedLabel="OK" />
        <NewTabLink href={address}>Abrir</NewTabLink>
      </div>
    </div>
  );
}

/**
 * Shows the percentage and the checkbox in the discount mode only. Choosing a mode or typing a
 * percentage marks the pricing as configured, while ticking the checkbox alone doesn't.
 */
function WholesalePrices({ values, change }: CatalogBlockProps) {
  // Going to PER_PRODUCT also withdraws the request to publish all products, because its checkbox
  // disappears in that mode and a tick would remain unseen. For GLOBAL_DISCOUNT the condition is
  // false and spreading it adds nothing, so the patch has two fields instead of three and leaves
  // the checkbox as it was.
  const choose = (catalogWholesalePricingMode: WholesalePricingMode) =>
    change({
      catalogWholesalePricingConfigured: true,
      catalogWholesalePricingMode,
      ...(catalogWholesalePricingMode === PER_PRODUCT && { catalogWholesalePublishAllProducts: false }),
    });
  return (
    <>
      <QuorviSegmentedControl
        label="Precios mayoristas"
        value={values.catalogWholesalePricingMode}
        options={pricingModes}
        onChange={choose}
      />
      {values.catalogWholesalePricingMode === GLOBAL_DISCOUNT && (
        <>
          <NumberSetting
            label="Porcentaje fijo de descuento"
            allowDecimal
            fault={hasWrongDiscount(values) && "Escribe un porcentaje entre 1 y 95."}
            value={values.catalogWholesaleDiscountPercent}
            onFocus={({ target }) => target.select()}
            onChange={(catalogWholesaleDiscountPercent) =>
              change({ catalogWholesalePricingConfigured: true, catalogWholesaleDiscountPercent })
            }
          />
          <QuorviCheckbox
            label="Publicar ahora todos los productos de inventario con este descuento en catalogo mayorista"
            checked={values.catalogWholesalePublishAllProducts}
            onChange={({ target }) => change({ catalogWholesalePublishAllProducts: target.checked })}
          />
        </>
      )}
    </>
  );
}

/**
 * The minimum is asked for under the same switch that `hasWrongMinimum` checks, so a hidden field
 * can't count as wrong. Switching payments off patches only that switch, and the typed quantity is
 * there again when they are switched back on.
 */
function WholesalePayments({ values, change }: CatalogBlockProps) {
  return (
    <>
      <QuorviSwitch
        label="Permitir pago en linea"
        description="Si se desactiva, el catalogo mayorista conserva únicamente el pedido por WhatsApp."
        checked={values.catalogWholesaleOnlinePaymentsEnabled}
        onChange={({ target }) => change({ catalogWholesaleOnlinePaymentsEnabled: target.checked })}
      />
      {values.catalogWholesaleOnlinePaymentsEnabled && (
        <NumberSetting
          label="Cantidad minima del carrito para pagar en linea"
          fault={hasWrongMinimum(values) && "Escribe una cantidad entre 1 y 9999."}
          value={values.catalogWholesaleMinimumQuantity}
          onFocus={({ target }) => target.select()}
          onChange={(catalogWholesaleMinimumQuantity) => change({ catalogWholesaleMinimumQuantity })}
        />
      )}
    </>
  );
}
