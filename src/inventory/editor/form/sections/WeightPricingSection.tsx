import { formatUnitAmount, getWeightUnit, weightPricingUnits } from "../../../../goods/stock/productWeightPricing";
import { LabelledField } from "../../../../ui/controls/LabelledField";
import { QuorviSelect } from "../../../../ui/controls/QuorviSelect";
import { drawnFor, type FieldProps } from "../drawnFor";
import { FormOption } from "../FormOption";

const UNITS = weightPricingUnits.map(({ id, label }) => ({ value: id, label }));

const FIELDS = ["weightPricingEnabled", "weightPricingUnit", "price"] as const;
type WeightPricingSectionProps = FieldProps<typeof FIELDS>;

export const WeightPricingSection = drawnFor(FIELDS, function WeightPricingSection(props: WeightPricingSectionProps) {
  const { form, change } = props;
  const { id: unit, shortLabel } = getWeightUnit(form.weightPricingUnit);
  return (
    <FormOption
      label="Precio por peso para el producto"
      description="El costo, la venta y el stock se manejaran en la unidad de peso seleccionada."
      isOn={form.weightPricingEnabled}
      onChange={(weightPricingEnabled) => change({ weightPricingEnabled, weightPricingUnit: unit })}
    >
      <LabelledField label="Unidad de peso">
        <QuorviSelect
          modalTitle="Seleccionar unidad de peso"
          backLayerId="inventory:weight-unit"
          backLayerLabel="Unidad de peso"
          value={unit}
          options={UNITS}
          onChange={(weightPricingUnit) => change({ weightPricingUnit })}
        />
      </LabelledField>
      {Number(form.price) > 0 && (
        // The price stands further up, and may have been typed for a whole sack.
        <p className="font-medium tabular-nums">
          Se vende a {formatUnitAmount(form, form.price)} por {shortLabel}. Si es el precio del bulto, cámbialo arriba.
        </p>
      )}
    </FormOption>
  );
});
