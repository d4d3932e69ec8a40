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

/** Where the store sends parcels from. The department of the last choice comes first among what is suggested. */
export function WarehouseCityField({ place, list, onChange, ...field }: WarehouseCityFieldProps) {
  const { city, department } = place;
  const { municipalities } = list;
  const typed = useDeferredValue(city);
  const suggestions = useMemo(
    () => searchNearbyMunicipalities(municipalities, { city: typed, department }),
    [municipalities, typed, department],
  );
  const recognise = (text: string) => {
    // Who deletes the last letter of a city wants it gone, though the rest names no other.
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
