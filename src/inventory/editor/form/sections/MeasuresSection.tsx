import type { PackageForm } from "../../productForm";
import { AmountField } from "../AmountField";
import { drawnFor, type FieldProps } from "../drawnFor";
import { FormOption } from "../FormOption";

const MEASURES = [
  { field: "shippingWeightKg", label: "Peso kg", placeholder: "Ej. 0.5" },
  { field: "shippingLengthCm", label: "Largo cm", placeholder: "10" },
  { field: "shippingWidthCm", label: "Ancho cm", placeholder: "10" },
  { field: "shippingHeightCm", label: "Alto cm", placeholder: "10" },
] as const;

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
      <PackageFields form={form} change={change} />
    </FormOption>
  );
});

interface PackageFieldsProps {
  form: PackageForm;
  change: (fields: Partial<PackageForm>) => void;
}

export function PackageFields({ form, change }: PackageFieldsProps) {
  return (
    <div className="grid grid-cols-2 gap-3 sm:grid-cols-4">
      {MEASURES.map(({ field, ...texts }) => (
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
