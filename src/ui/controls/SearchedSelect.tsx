import { Check, ChevronDown } from "lucide-react";
import { type ReactNode, useDeferredValue, useMemo, useState } from "react";
import { isCoarsePointerEnvironment } from "../gestures/longPressInput";
import { LongList } from "../longList/LongList";
import { useKeyboardWedgeScanner } from "../scanner/useKeyboardWedgeScanner";
import { chooseFound } from "./chooseFound";
import { SearchInput } from "./SearchInput";
import { SheetField, type SheetFieldSettings } from "./SheetField";

interface SearchedListProps<Item> {
  /** Finds the items; all of them for an empty search. It has to stay the same function while it finds the same. */
  find: (search: string) => readonly Item[];
  describe: (item: Item) => { key: string; name: string; note?: string };
  chosenKey: string | undefined;
  /** Called with undefined to take the choice back. */
  onChoose: (item: Item | undefined) => void;
  searchLabel: string;
  placeholder: string;
  /** The text if nothing is found. */
  emptyText: string;
}

interface SearchedSelectProps<Item> extends SearchedListProps<Item>, Pick<SheetFieldSettings, "required" | "fault"> {
  title: string;
  /** The field's text for the chosen item. */
  text: string;
  /** Another choice, above the list. */
  renderFirst?: (close: () => void) => ReactNode;
}

/** A choice among thousands, which the screen finds in a way of its own. For fewer there is `QuorviSelect`. */
export function SearchedSelect<Item>(props: SearchedSelectProps<Item>) {
  const { title, text, required, fault, renderFirst, ...list } = props;
  return (
    <SheetField
      icon={ChevronDown}
      placeholder={list.placeholder}
      modalTitle={title}
      text={text}
      required={required}
      fault={fault}
    >
      {(close) => (
        <div className="flex flex-col gap-3">
          {renderFirst?.(close)}
          <SearchedList
            {...list}
            onChoose={(item) => {
              list.onChoose(item);
              close();
            }}
          />
        </div>
      )}
    </SheetField>
  );
}

/** Mounted anew with each opening, so that it always begins without a search. */
function SearchedList<Item>(props: SearchedListProps<Item>) {
  const { find, describe, chosenKey, onChoose, searchLabel, placeholder, emptyText } = props;
  const [search, setSearch] = useState("");
  const query = useDeferredValue(search.trim());
  const found = useMemo(() => find(query), [find, query]);
  useKeyboardWedgeScanner((code) => {
    const [first, ...others] = find(code);
    if (first === undefined || others.length > 0) setSearch(code);
    else onChoose(first);
  });
  const rows: readonly (Item | undefined)[] = chosenKey && !query ? [undefined, ...found] : found;
  const read = (item: Item | undefined) =>
    item === undefined ? { key: "", name: placeholder, note: "" } : describe(item);
  return (
    <>
      <SearchInput
        label={searchLabel}
        placeholder="Buscar por nombre o código"
        // A phone's keyboard would cover the list.
        autoFocus={!isCoarsePointerEnvironment()}
        value={search}
        onSearch={setSearch}
        onKeyDown={(event) => chooseFound(event, find(search.trim()), onChoose)}
      />
      {rows.length > 0 ? (
        <LongList
          items={rows}
          search={query}
          readKey={(item) => read(item).key}
          className="h-[min(45dvh,24rem)] rounded-control border border-line"
        >
          {(item) => {
            const { key, name, note } = read(item);
            return <Row name={name} note={note} isChosen={key === chosenKey} onPress={() => onChoose(item)} />;
          }}
        </LongList>
      ) : (
        <p role="status" className="py-8 text-center text-muted">
          {emptyText}
        </p>
      )}
    </>
  );
}

interface RowProps {
  name: string;
  note: string | undefined;
  isChosen: boolean;
  onPress: () => void;
}

function Row({ name, note, isChosen, onPress }: RowProps) {
  return (
    <button
      type="button"
      aria-pressed={isChosen}
      onClick={onPress}
      className={`flex h-14 w-full items-center gap-3 border-line border-b px-3 text-left ${isChosen ? "bg-chosen text-on-chosen" : "hover:bg-surface-2"}`}
    >
      <span className="min-w-0 flex-1">
        <span className="block truncate font-medium">{name}</span>
        {note && <span className="block truncate text-small tabular-nums opacity-75">{note}</span>}
      </span>
      {isChosen && <Check size={18} aria-hidden className="shrink-0" />}
    </button>
  );
}
