import { useState } from "react";
import { formatPercent, getMoneyDecimals } from "../../../../core/rules/money";
import { type CatalogWholesaleSettings, WHOLESALE_PRICING_MODES } from "../../../../goods/model/wholesaleSettings";
import { WholesalePricingSetupDialog } from "../../dialogs/WholesalePricingSetupDialog";
import { AmountField } from "../AmountField";
import { drawnFor, type FieldProps } from "../drawnFor";
import { FormOption } from "../FormOption";
import type { FormStore } from "../formStore";

const FIELDS = ["wholesaleEnabled", "wholesalePrice", "weightPricingEnabled"] as const;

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
          <AmountField
            label="Precio de venta mayorista"
            isMoney
            allowDecimal={form.weightPricingEnabled && getMoneyDecimals() > 0}
            value={form.wholesalePrice}
            onType={(wholesalePrice) => change({ wholesalePrice })}
          />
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
