/*
 * Edits the weight and sides of the parcel and shows the volumetric weight that follows from them.
 * The typed text goes to the caller's form unparsed, and numbers are derived from it again on each
 * render, for the minimum checks and the volume. A note appears when the measures were estimated
 * from the products.
 */
import { QuorviNumberField } from "../../../ui/controls/QuorviNumberField";
import type { PackageEstimate } from "../../quotes/packageEstimate";
import { type Envios99QuoteForm, smallestPackage } from "../../quotes/quoteForm";
import { toPositiveNumber } from "../../quotes/values";
import { PanelSection } from "../PanelParts";
import type { QuoteFormChange } from "../shippingPanelProps";

interface PackageSectionProps {
  form: Envios99QuoteForm;
  onChange: QuoteFormChange;
}

/**
 * `as const` keeps the field names literal, so one name can index both the form and
 * `smallestPackage`.
 */
const MEASURES = [
  { field: "peso", label: "Peso kg" },
  { field: "largo", label: "Largo cm" },
  { field: "ancho", label: "Ancho cm" },
  { field: "alto", label: "Alto cm" },
] as const;

export function PackageSection({ form, onChange }: PackageSectionProps) {
  // A result of 0 is falsy and shows the request to complete the measures instead of "0 kg".
  const volumetricWeight = getVolumetricWeight(form);
  return (
    <PanelSection title="Peso y dimensiones">
      <div className="grid grid-cols-3 gap-3 sm:grid-cols-[repeat(4,minmax(0,1fr))_minmax(min-content,1.5fr)]">
        {MEASURES.map(({ field, label }) => (
          <QuorviNumberField
            key={field}
            label={label}
            fault={toPositiveNumber(form[field]) < smallestPackage[field] && `Mínimo ${smallestPackage[field]}.`}
            allowDecimal
            value={form[field]}
            onChange={({ target }) => onChange(field, target.value)}
            onFocus={({ target }) => target.select()}
          />
        ))}
        <div className="col-span-2 flex min-w-0 flex-col gap-1.5 sm:col-span-1">
          <span className="font-medium text-small">Peso volumetrico</span>
          <output className="flex min-h-11 items-center rounded-control bg-surface-2 px-3 text-muted tabular-nums">
            {volumetricWeight ? `${volumetricWeight} kg` : "Completa medidas"}
          </output>
        </div>
      </div>
      {form.packageEstimate?.estimatedFromProducts && <EstimateNote estimate={form.packageEstimate} />}
    </PanelSection>
  );
}

/**
 * Cubic centimetres that count as one kilogram: 30 x 20 x 10 cm is 6,000, so 1 kg.
 */
const CUBIC_CM_PER_KG = 6_000;

/**
 * Returns the weight in kilograms by which carriers charge light but large parcels. Returns 0 while a side is missing.
 */
function getVolumetricWeight({ largo, ancho, alto }: Envios99QuoteForm): number {
  // Multiplying makes one missing side turn the whole volume into 0. The result is rounded up to
  // hundredths: 25 x 20 x 11 cm is 5,500, or 91.666667 hundredths, which gives 0.92 kg.
  const volume = toPositiveNumber(largo) * toPositiveNumber(ancho) * toPositiveNumber(alto);
  // Without `toFixed`, floating-point errors could round the result up by a hundredth.
  return Math.ceil(Number(((volume / CUBIC_CM_PER_KG) * 100).toFixed(6))) / 100;
}

function EstimateNote({ estimate: { missingItems } }: { estimate: PackageEstimate }) {
  // Products without measures turn the note into a warning, as the estimate lacks their data.
  return (
    <p className={`text-small ${missingItems > 0 ? "text-warn" : "text-muted"}`}>
      Valores estimados con los pesos y medidas que configuraste para tus productos.{" "}
      {missingItems > 0
        ? `${missingItems} producto(s) del carrito no tienen peso y medidas, revisa el calculo antes de cotizar.`
        : "Todos los productos del carrito tienen datos de peso y medidas."}
    </p>
  );
}
