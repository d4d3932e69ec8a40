import type { PackageForm } from "../../productForm";
import { AmountField } from "../AmountField";
import { drawnFor, type FieldProps } from "../drawnFor";
import { FormOption } from "../FormOption";

type Measures = readonly {
  field: Exclude<keyof PackageForm, "shippingPackageEnabled">;
  label: string;
  placeholder: string;
}[];

const productMeasures: Measures = [
  { field: "shippingWeightKg", label: "Peso kg", placeholder: "Ej. 0.5" },
  { field: "shippingLengthCm", label: "Largo cm", placeholder: "10" },
  { field: "shippingWidthCm", label: "Ancho cm", placeholder: "10" },
  { field: "shippingHeightCm", label: "Alto cm", placeholder: "10" },
];

export const variantMeasures: Measures = [
  { field: "shippingWeightKg", label: "Peso (kg)", placeholder: "0.5" },
  { field: "shippingLengthCm", label: "Largo (cm)", placeholder: "10" },
  { field: "shippingWidthCm", label: "Ancho (cm)", placeholder: "10" },
  { field: "shippingHeightCm", label: "Alto (cm)", placeholder: "10" },
];

const FIELDS = [
  "shippingPackageEnabled",
  "shippingWeightKg",
  "shippingLengthCm",
  "shippingWidthCm",
  "shippingHeightCm",
] as const;

export const MeasuresSection = drawnFor(FIELDS, function MeasuresSection(props: FieldProps<typeof FIELDS>) {
  const { form, change } = props;
  return (
    <FormOption
      label="Poner medidas para este producto"
      description="Quorvi las usara para estimar peso, volumen y dimensiones al cotizar envios desde el carrito."
      isOn={form.shippingPackageEnabled}
      onChange={(shippingPackageEnabled) => change({ shippingPackageEnabled })}
    >
      <PackageFields measures={productMeasures} form={form} change={change} />
    </FormOption>
  );
});

interface PackageFieldsProps {
  measures: Measures;
  form: PackageForm;
  change: (fields: Partial<PackageForm>) => void;
}

export function PackageFields({ measures, form, change }: PackageFieldsProps) {
  return (
    <div className="grid grid-cols-2 gap-3 sm:grid-cols-4">
      {measures.map(({ field, ...texts }) => (
        <AmountField
          key={field}
          {...texts}
          allowDecimal
          value={form[field]}
          onType={(value) => change({ [field]: value })}
        />
      ))}
    </div>
  );
}
