import { Check } from "lucide-react";
import { useMemo, useState } from "react";
import { EmptyPlace } from "../EmptyPlace";
import { isCoarsePointerEnvironment } from "../gestures/longPressInput";
import { chooseFound } from "./chooseFound";
import { SearchInput } from "./SearchInput";
import { filterSelectOptions, type SelectOption } from "./selectOptions";

/** More options than this can't be seen at a glance. */
const MOST_WITHOUT_SEARCH = 8;

interface OptionListProps {
  options: SelectOption[];
  selected: SelectOption | undefined;
  onChoose: (option: SelectOption) => void;
  wrapLabels: boolean;
}

/** Mounted anew with each opening, so that it always begins without a search. */
export function SelectOptionList({ options, selected, onChoose, wrapLabels }: OptionListProps) {
  const [search, setSearch] = useState("");
  const [blockedMessage, setBlockedMessage] = useState("");
  const shown = useMemo(() => filterSelectOptions(options, search), [options, search]);
  const tryToChoose = (option: SelectOption) =>
    option.blockedMessage ? setBlockedMessage(option.blockedMessage) : onChoose(option);

  return (
    <div className="flex flex-col gap-3">
      {blockedMessage && (
        <p role="status" className="rounded-control bg-warn-ground px-3 py-2 text-warn">
          {blockedMessage}
        </p>
      )}
      {options.length > MOST_WITHOUT_SEARCH && (
        <SearchInput
          label="Buscar opcion"
          placeholder="Buscar..."
          // A phone's keyboard would cover the options.
          autoFocus={!isCoarsePointerEnvironment()}
          value={search}
          onSearch={setSearch}
          onKeyDown={(event) => {
            const choices = shown.filter(({ disabled }) => !disabled);
            chooseFound(event, choices, tryToChoose);
          }}
        />
      )}
      {shown.length ? (
        <ul className="-m-1 flex max-h-[min(55dvh,28rem)] flex-col gap-2 overflow-y-auto overscroll-contain p-1">
          {shown.map((option) => (
            <li key={option.value}>
              <OptionRow
                option={option}
                isActive={option.value === selected?.value}
                onChoose={tryToChoose}
                wrapLabels={wrapLabels}
              />
            </li>
          ))}
        </ul>
      ) : (
        <EmptyPlace text="No hay opciones que coincidan." />
      )}
    </div>
  );
}

interface OptionRowProps {
  option: SelectOption;
  isActive: boolean;
  onChoose: (option: SelectOption) => void;
  wrapLabels: boolean;
}

function OptionRow({ option, isActive, onChoose, wrapLabels }: OptionRowProps) {
  const { label, description, disabled, blockedMessage, style } = option;
  const passive = `border-line text-ink enabled:hover:border-ink ${blockedMessage ? "bg-surface-2" : "bg-surface"}`;
  return (
    <button
      type="button"
      disabled={disabled}
      aria-disabled={disabled}
      aria-pressed={isActive}
      onClick={() => onChoose(option)}
      className={`flex min-h-11 w-full items-center gap-3 rounded-control border px-3 py-2 text-left disabled:cursor-not-allowed disabled:opacity-40 ${isActive ? "border-chosen bg-chosen text-on-chosen" : passive}`}
    >
      <span className="min-w-0 flex-1">
        <span className={`block font-medium ${wrapLabels ? "" : "truncate"}`} style={style}>
          {label}
        </span>
        {description && <span className="block text-small opacity-75">{description}</span>}
      </span>
      {isActive && <Check size={17} aria-hidden className="shrink-0" />}
    </button>
  );
}
