import { useDeferredValue, useMemo } from "react";
import { MunicipalityField, type TypedPlace } from "./MunicipalityField";
import { findDaneMunicipality, isSameDaneCity, searchNearbyMunicipalities } from "./municipalities";
import type { MunicipalityList } from "./useMunicipalities";

interface WarehouseCityFieldProps {
  label: string;
  placeholder: string;
  missingCodeHint: string;
  fault?: string | false;
  place: TypedPlace;
  list: MunicipalityList;
  disabled?: boolean;
  onChange: (place: TypedPlace) => void;
}

/**
 * Chooses the city from which the store sends parcels. Cities of the department that was chosen last are suggested
 * first.
 */
export function WarehouseCityField({ place, list, onChange, ...field }: WarehouseCityFieldProps) {
  const { city, department } = place;
  const { municipalities } = list;
  const typed = useDeferredValue(city);
  const suggestions = useMemo(
    () => searchNearbyMunicipalities(municipalities, { city: typed, department }),
    [municipalities, typed, department],
  );
  const recognise = (text: string) => {
    // While somebody deletes letters, a shorter name that happens to be a city isn't chosen.
    if (city.startsWith(text)) return null;
    const found = findDaneMunicipality(municipalities, { city: text, department });
    return found && isSameDaneCity(found.city, text) ? found : null;
  };
  return (
    <MunicipalityField
      {...field}
      place={place}
      list={list}
      suggestions={suggestions}
      recognise={recognise}
      onType={(text) => onChange({ city: text, department, code: "", label: "" })}
      onChoose={onChange}
    />
  );
}
