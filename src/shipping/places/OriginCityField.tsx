/*
 * Adapts the general city field to the place that parcels leave from. Text that `recognizeCity`
 * accepts, or a city picked from the suggestions, is stored as a complete place with its code.
 * Other text replaces only the city and drops the code and label, which belonged to the previous
 * one.
 */
import { CityField, type CityPlace } from "./CityField";
import {
  type DaneMunicipality,
  findDaneMunicipality,
  isSameDaneCity,
  searchDaneMunicipalities,
} from "./municipalities";
import type { MunicipalityList } from "./useMunicipalities";

interface OriginCityFieldProps {
  label: string;
  placeholder: string;
  codeRequest: string;
  place: CityPlace;
  list: MunicipalityList;
  disabled?: boolean;
  onChange: (place: CityPlace) => void;
}

/** Where parcels leave from. The department stays when another city is typed, since most stores move within it. */
export function OriginCityField({ place, list, onChange, ...field }: OriginCityFieldProps) {
  const { municipalities } = list;
  return (
    <CityField
      {...field}
      place={place}
      list={list}
      suggest={() => suggestOriginCities(municipalities, place)}
      recognize={(typed) => recognizeCity(municipalities, typed, place.department)}
      onType={(city) => onChange({ ...place, city, code: "", label: "" })}
      onChoose={(chosen) => onChange(toCityPlace(chosen))}
    />
  );
}

export function toCityPlace({ value, city, department, label }: DaneMunicipality): CityPlace {
  return { city, department, code: value, label };
}

/**
 * The found city must also equal the typed one by `isSameDaneCity`. A looser match gives null, and
 * the text stays as typed.
 */
export function recognizeCity(municipalities: readonly DaneMunicipality[], city: string, department: string) {
  const found = findDaneMunicipality(municipalities, { city, department });
  return found && isSameDaneCity(found.city, city) ? found : null;
}

/** Those of the department, or of the country where the store has left it. */
export function suggestOriginCities(municipalities: readonly DaneMunicipality[], { city, department }: CityPlace) {
  const near = searchDaneMunicipalities(municipalities, `${city} ${department}`);
  // Runs only if the first search finds nothing. For "Cali" with the department "Antioquia", no
  // match for "Cali Antioquia" leads to a search for "Cali" alone, but a single match would have
  // been kept.
  return near.length ? near : searchDaneMunicipalities(municipalities, city);
}
