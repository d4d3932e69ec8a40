import { type ComponentProps, useId, useState } from "react";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { joinPlace } from "../quotes/values";
import type { DaneMunicipality } from "./municipalities";
import type { MunicipalityList } from "./useMunicipalities";

/** A city as a form holds it. Without its code, carriers don't know it. */
export interface CityPlace {
  city: string;
  department: string;
  code: string;
  label: string;
}

interface CityFieldProps extends Pick<ComponentProps<"input">, "placeholder" | "disabled" | "onFocus" | "onBlur"> {
  label: string;
  place: CityPlace;
  list: MunicipalityList;
  /** The cities to choose from; null shows no list. */
  suggest: () => readonly DaneMunicipality[] | null;
  /** The one city that the typed text can only mean, which is taken at once. */
  recognize?: (typed: string) => DaneMunicipality | null;
  /** Below the field while no city is chosen. */
  codeRequest?: string;
  onType: (typed: string) => void;
  onChoose: (municipality: DaneMunicipality) => void;
}

/** A city is typed, and taken from the list of municipalities with the code that carriers ask for. */
export function CityField(props: CityFieldProps) {
  const { label, place, list, suggest, recognize, codeRequest, onType, onChoose, onFocus, ...input } = props;
  const id = useId();
  // It stays when the person leaves the field: the next tap may be on one of its cities.
  const [isOpen, setOpen] = useState(false);
  const suggestions = isOpen && !input.disabled && list.municipalities.length ? suggest() : null;
  const choose = (municipality: DaneMunicipality) => {
    onChoose(municipality);
    setOpen(false);
  };
  const type = (typed: string) => {
    // Somebody who deletes a city letter by letter must not get it back with each.
    const meant = place.city.startsWith(typed) ? null : recognize?.(typed);
    if (meant) return choose(meant);
    onType(typed);
    setOpen(true);
  };
  return (
    <div className="flex min-w-0 flex-col gap-1.5">
      <QuorviTextField
        {...input}
        id={id}
        label={label}
        autoComplete="off"
        value={place.city}
        hint={describePlace(place, list, codeRequest)}
        onChange={({ target }) => type(target.value)}
        onFocus={(event) => {
          setOpen(true);
          onFocus?.(event);
        }}
      />
      {suggestions && <CityList cities={suggestions} onChoose={choose} />}
    </div>
  );
}

function describePlace({ city, department, code, label }: CityPlace, list: MunicipalityList, codeRequest?: string) {
  if (code) return <span className="text-good">{`DANE ${code} - ${joinPlace(city, department) || label}`}</span>;
  if (list.isLoading) return "Cargando municipios...";
  if (list.error) return <span className="text-bad">{list.error}</span>;
  return codeRequest && <span className="text-warn">{codeRequest}</span>;
}

interface CityListProps {
  cities: readonly DaneMunicipality[];
  onChoose: (municipality: DaneMunicipality) => void;
}

/** In the page's flow: on a phone, whatever floats over it ends up below the keyboard. */
function CityList({ cities, onChoose }: CityListProps) {
  if (!cities.length) {
    return <p className="text-muted text-small">Sin coincidencias. Revisa ciudad o departamento.</p>;
  }
  return (
    <ul
      aria-label="Municipios"
      className="max-h-60 overflow-y-auto overscroll-contain rounded-control border border-line bg-surface"
    >
      {cities.map((municipality) => (
        <li key={municipality.value} className="border-line not-first:border-t">
          <button
            type="button"
            // Keeps the focus, and with it the phone's keyboard, in the field.
            onMouseDown={(event) => event.preventDefault()}
            onClick={() => onChoose(municipality)}
            className="flex min-h-11 w-full items-center gap-3 px-3 py-1.5 text-left hover:bg-surface-2"
          >
            <span className="min-w-0 flex-1">
              <span className="block font-medium">{municipality.city}</span>
              <span className="block text-muted text-small">{municipality.department}</span>
            </span>
            <span className="text-muted text-small tabular-nums">{municipality.value}</span>
          </button>
        </li>
      ))}
    </ul>
  );
}
