import { type KeyboardEvent, type RefObject, useEffect, useRef, useState } from "react";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { COMBO_ROW_STYLE, type ComboBox, useComboBox } from "../../ui/controls/useComboBox";
import { giveFocusBack } from "../../ui/modal/useKeysInside";
import { joinPlace } from "../quotes/values";
import type { DaneMunicipality } from "./municipalities";
import type { MunicipalityList } from "./useMunicipalities";

/** A municipality as records hold it. Without a code it is only what somebody typed. */
export interface TypedPlace {
  city: string;
  department: string;
  code: string;
  label: string;
}

interface MunicipalityFieldProps {
  label: string;
  placeholder: string;
  place: TypedPlace;
  list: MunicipalityList;
  /** Null where the text asks for none. */
  suggestions: readonly DaneMunicipality[] | null;
  /** Asks for a choice while there is none. */
  missingCodeHint?: string;
  /** Why parcels can't go by what stands there. It is said once somebody wants to go on. */
  fault?: string | false;
  disabled?: boolean;
  /** The one that the text names without doubt: it is chosen at once. */
  recognise?: (text: string) => DaneMunicipality | null;
  onType: (text: string) => void;
  onChoose: (place: TypedPlace) => void;
  /** The field with its list, for who keeps it in sight. */
  box?: RefObject<HTMLDivElement | null>;
  onFocus?: () => void;
  onBlur?: () => void;
}

/** A typed city, and the municipality of the carriers' list that it stands for. */
export function MunicipalityField({ place, list, suggestions, recognise, onType, ...props }: MunicipalityFieldProps) {
  const [isOpen, setIsOpen] = useState(false);
  const ownBox = useRef<HTMLDivElement>(null);
  const box = props.box ?? ownBox;
  const field = useRef<HTMLInputElement>(null);
  const isListed = isOpen && !props.disabled && suggestions !== null && list.municipalities.length > 0;
  const combo = useComboBox({
    isListed,
    isOpenQuestion: place.city.trim() !== "" && !place.code,
    onOpen: () => setIsOpen(true),
  });
  // Below the last field of a form, or under a phone's keyboard that came later, nobody would see that there is a list.
  // biome-ignore lint/correctness/useExhaustiveDependencies: each text has another list
  useEffect(() => {
    if (isListed) ownBox.current?.scrollIntoView({ block: "nearest" });
  }, [isListed, suggestions]);

  const choose = ({ city, department, value, label }: DaneMunicipality) => {
    props.onChoose({ city, department, code: value, label });
    setIsOpen(false);
  };
  const type = (text: string) => {
    const named = recognise?.(text);
    if (named) return choose(named);
    onType(text);
    setIsOpen(true);
  };
  const closeByKey = (event: KeyboardEvent) => {
    if (event.key !== "Escape" || !isListed) return;
    // The window around it stays.
    event.preventDefault();
    field.current?.focus();
    setIsOpen(false);
  };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys are those of the field and its list
    <div ref={box} onKeyDown={closeByKey} className="flex min-w-0 flex-col gap-1.5">
      <QuorviTextField
        ref={field}
        {...combo.field}
        label={props.label}
        hint={<PlaceState place={place} list={list} missingCodeHint={props.missingCodeHint} />}
        fault={props.fault}
        autoComplete="off"
        placeholder={props.placeholder}
        disabled={props.disabled}
        value={place.city}
        onChange={({ target }) => type(target.value)}
        onFocus={() => {
          setIsOpen(true);
          props.onFocus?.();
        }}
        onBlur={props.onBlur}
      />
      {isListed && (
        <SuggestionList
          combo={combo}
          suggestions={suggestions}
          onChoose={(municipality) => {
            // A phone's keyboard would go on covering what comes next.
            field.current?.blur();
            giveFocusBack(field.current);
            choose(municipality);
          }}
        />
      )}
    </div>
  );
}

function PlaceState({
  place: { city, department, code, label },
  list: { isLoading, error },
  missingCodeHint,
}: Pick<MunicipalityFieldProps, "place" | "list" | "missingCodeHint">) {
  return (
    <>
      {code && (
        <span className="text-good tabular-nums">
          DANE {code} - {joinPlace(city, department) || label}
        </span>
      )}
      {error && <span className="text-bad">{error}</span>}
      {!code && isLoading && <span className="text-muted">Cargando municipios...</span>}
      {!code && !isLoading && !error && missingCodeHint && <span className="text-warn">{missingCodeHint}</span>}
    </>
  );
}

interface SuggestionListProps {
  combo: ComboBox;
  suggestions: readonly DaneMunicipality[];
  onChoose: (municipality: DaneMunicipality) => void;
}

/** In the flow of the form: a floating list would hide what stands below, and a phone shows little else beside it. */
function SuggestionList({ combo, suggestions, onChoose }: SuggestionListProps) {
  return (
    <div
      id={combo.listId}
      role="listbox"
      aria-label="Municipios"
      className="max-h-60 overflow-y-auto overscroll-contain rounded-card border border-line bg-surface p-1"
    >
      {suggestions.map((municipality) => (
        <button
          key={municipality.value}
          type="button"
          {...combo.getRow(municipality.value)}
          // The field keeps the focus, and a phone its keyboard, until a row is really chosen.
          onMouseDown={(event) => event.preventDefault()}
          onClick={() => onChoose(municipality)}
          className={`flex items-center gap-3 ${COMBO_ROW_STYLE}`}
        >
          <span className="min-w-0 flex-1">
            <span className="block font-medium">{municipality.city}</span>
            <span className="block text-muted text-small">{municipality.department}</span>
          </span>
          <span className="text-muted text-small tabular-nums">{municipality.value}</span>
        </button>
      ))}
      {!suggestions.length && (
        <p className="px-3 py-4 text-center text-muted">Sin coincidencias. Revisa ciudad o departamento.</p>
      )}
    </div>
  );
}
