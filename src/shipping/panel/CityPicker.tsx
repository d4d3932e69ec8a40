/*
 * Offers the two city fields of the quote form, one for the warehouse and one for the buyer. Both
 * read their place from the form and write it back through the same helper, so the form holds the
 * only copy. An edit by the person calls onEdit before the form changes.
 */
import { type RefObject, useDeferredValue, useMemo } from "react";
import { MunicipalityField, type TypedPlace } from "../places/MunicipalityField";
import { rankDaneMunicipalities } from "../places/municipalities";
import type { MunicipalityList } from "../places/useMunicipalities";
import { WarehouseCityField } from "../places/WarehouseCityField";
import type { Envios99QuoteForm } from "../quotes/quoteForm";
import { readFormPlace, writeFormPlace } from "./formPlaces";
import type { QuoteFormChange } from "./shippingPanelProps";

interface CityPickerProps {
  form: Envios99QuoteForm;
  list: MunicipalityList;
  disabled: boolean;
  onChange: QuoteFormChange;
  /** Called when the person changes the city, but not when the panel does. */
  onEdit: () => void;
}

export function OriginCityPicker({ form, onChange, onEdit, ...field }: CityPickerProps) {
  return (
    <WarehouseCityField
      {...field}
      label="Ciudad origen bodega"
      placeholder="Escribe ciudad o departamento de la bodega"
      missingCodeHint="Selecciona la ciudad de bodega para completar el origen de 99Envios."
      fault={!form.origenCodigo && "Elige la ciudad de la bodega en la lista."}
      place={readFormPlace(form, "origen")}
      onChange={(place) => {
        onEdit();
        writeFormPlace("origen", place, onChange);
      }}
    />
  );
}

interface DestinationCityPickerProps extends CityPickerProps {
  box?: RefObject<HTMLDivElement | null>;
  onFocus?: () => void;
  onBlur?: () => void;
}

export function DestinationCityPicker({ form, onChange, onEdit, ...field }: DestinationCityPickerProps) {
  const { municipalities } = field.list;
  // The deferred text lets typing go ahead of the ranking, so the suggestions can lag a moment
  // behind the field.
  const query = useDeferredValue(form.destinoNombre.trim());
  // Blank text gives null instead of a list, and no ranking is done.
  const suggestions = useMemo(
    () => (query ? rankDaneMunicipalities(municipalities, query) : null),
    [municipalities, query],
  );
  // Serves both typing and choosing. Typed text comes with an empty code, so a city counts as
  // missing until one is picked from the list.
  const write = (place: TypedPlace) => {
    onEdit();
    writeFormPlace("destino", place, onChange);
  };
  return (
    <MunicipalityField
      {...field}
      label="Ciudad destino"
      placeholder="Escribe ciudad o departamento"
      fault={!form.destinoCodigo && "Elige la ciudad en la lista."}
      place={readFormPlace(form, "destino")}
      suggestions={suggestions}
      onType={(city) => write({ city, department: "", code: "", label: "" })}
      onChoose={write}
    />
  );
}
