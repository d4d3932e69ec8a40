/*
 * Maps the flat place fields of the quote form to one place object and back, building names from
 * the end and a suffix: `origen` with `Codigo` gives `origenCodigo`.
 */
import type { TypedPlace } from "../places/MunicipalityField";
import type { Envios99QuoteForm } from "../quotes/quoteForm";
import type { QuoteFormChange } from "./shippingPanelProps";

type End = "origen" | "destino";

/** Reads the origin or the destination from the form of the quote. */
export function readFormPlace(form: Envios99QuoteForm, end: End): TypedPlace {
  return {
    city: form[`${end}Nombre`],
    department: form[`${end}Departamento`],
    code: form[`${end}Codigo`],
    label: form[`${end}Label`],
  };
}

/**
 * Reports four separate changes, so `onChange` has to build on the preceding ones.
 */
export function writeFormPlace(end: End, place: TypedPlace, onChange: QuoteFormChange): void {
  onChange(`${end}Nombre`, place.city);
  onChange(`${end}Departamento`, place.department);
  onChange(`${end}Codigo`, place.code);
  onChange(`${end}Label`, place.label);
}
