import { useState } from "react";
import { formatPercent, getMoneyDecimals } from "../../../../core/rules/money";
import { toNumber } from "../../../../core/rules/recordAmounts";
import { listDearerSizes } from "../../../../goods/menu/sizePrices";
import { type CatalogWholesaleSettings, WHOLESALE_PRICING_MODES } from "../../../../goods/model/wholesaleSettings";
import { DearerSizes } from "../../DearerSizes";
import { WholesalePricingSetupDialog } from "../../dialogs/WholesalePricingSetupDialog";
import type { ProductForm } from "../../productForm";
import { AmountField } from "../AmountField";
import { drawnFor, type FieldProps } from "../drawnFor";
import { FormOption } from "../FormOption";
import type { FormStore } from "../formStore";

const FIELDS = ["wholesaleEnabled", "wholesalePrice", "weightPricingEnabled", "price", "variants"] as const;

const readPrices = ({ price, variants }: Pick<ProductForm, "price" | "variants">) => ({
  price: toNumber(price),
  variants: [...variants],
});

interface WholesaleSectionProps extends FieldProps<typeof FIELDS> {
  settings: CatalogWholesaleSettings;
  savePricing: FormStore["saveWholesalePricing"];
  showNotification: FormStore["showNotification"];
}

/**
 * Edits the wholesale price. With the store's first wholesale product, somebody also decides how such prices are
 * calculated.
 */
export const WholesaleSection = drawnFor(FIELDS, function WholesaleSection(props: WholesaleSectionProps) {
  const { form, change, settings, ...setup } = props;
  const [isSettingUp, setIsSettingUp] = useState(false);
  const switchWholesale = (wholesaleEnabled: boolean) =>
    wholesaleEnabled && !settings.pricingConfigured ? setIsSettingUp(true) : change({ wholesaleEnabled });
  return (
    <>
      <FormOption
        label="Ingresar precio de venta mayorista para este producto"
        description="Solo los productos marcados aparecen en el catálogo mayorista."
        isOn={form.wholesaleEnabled}
        onChange={switchWholesale}
      >
        {settings.pricingMode === WHOLESALE_PRICING_MODES.PER_PRODUCT ? (
          <>
            <AmountField
              label="Precio de venta mayorista"
              isMoney
              allowDecimal={form.weightPricingEnabled && getMoneyDecimals() > 0}
              value={form.wholesalePrice}
              onType={(wholesalePrice) => change({ wholesalePrice })}
            />
            <DearerSizes sizes={listDearerSizes(readPrices(form), toNumber(form.wholesalePrice))} />
          </>
        ) : (
          <p className="text-muted text-small">
            Quorvi aplicara {formatPercent(settings.discountPercent)} de descuento al precio de venta de este producto y
            sus variables.
          </p>
        )}
      </FormOption>
      {isSettingUp && (
        <WholesalePricingSetupDialog
          discountPercent={settings.discountPercent}
          {...setup}
          onSaved={() => change({ wholesaleEnabled: true })}
          onClose={() => setIsSettingUp(false)}
        />
      )}
    </>
  );
});
