import { type KeyboardEvent, type RefObject, useEffect, useRef, useState } from "react";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { COMBO_ROW_STYLE, type ComboBox, useComboBox } from "../../ui/controls/useComboBox";
import { giveFocusBack } from "../../ui/modal/useKeysInside";
import { joinPlace } from "../quotes/values";
import type { DaneMunicipality } from "./municipalities";
import type { MunicipalityList } from "./useMunicipalities";

/** A municipality as records hold it. Without a code it is only a text that somebody typed. */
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
  /** The suggestions for the text, or null when it needs none. */
  suggestions: readonly DaneMunicipality[] | null;
  /** Asks the person to choose a municipality, shown while none is chosen. */
  missingCodeHint?: string;
  /** Why parcels can't be sent with this value. It is shown once the person tries to continue. */
  fault?: string | false;
  disabled?: boolean;
  /** Returns the municipality if the text names exactly one. That one is chosen at once. */
  recognise?: (text: string) => DaneMunicipality | null;
  onType: (text: string) => void;
  onChoose: (place: TypedPlace) => void;
  /** The field with its list, for a parent that keeps it visible. */
  box?: RefObject<HTMLDivElement | null>;
  onFocus?: () => void;
  onBlur?: () => void;
}

/** Edits a city by typing, and connects it with a municipality from the carriers' list. */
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
  // Scrolls the list into view, since it may be below the visible part of the form, or under a phone's keyboard.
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
    // "Escape" closes only the list, and not the window around it.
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
            // Otherwise a phone's keyboard would go on covering what comes next.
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

/**
 * Shows the suggestions between the other fields, because a floating list would hide those below, and a phone shows
 * little else besides.
 */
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
          // Keeps the focus in the field, and a phone's keyboard open, until a row is really chosen.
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
