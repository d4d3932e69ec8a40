import { ChevronDown } from "lucide-react";
import { useDeferredValue, useMemo, useRef, useState } from "react";
import { formatStock } from "../../../../inventory/counts/countTexts";
import type { InventoryProduct } from "../../../../inventory/model/productRecord";
import { findProducts } from "../../../../pos/products/productListing";
import { FIELD_STYLE } from "../../../../ui/controls/fieldStyle";
import { SearchInput } from "../../../../ui/controls/SearchInput";
import { SheetField } from "../../../../ui/controls/SheetField";
import { LongList } from "../../../../ui/longList/LongList";
import type { PurchaseChoice } from "../../../purchaseChoices";
import type { SuppliersText } from "../../suppliersText";
import { searchChoices } from "./usePurchaseItems";

interface ItemListProps {
  texts: SuppliersText;
  inventory: readonly InventoryProduct[];
  /** Undefined while they are listed. */
  choices: readonly PurchaseChoice[] | undefined;
  /** Chosen elsewhere in the same purchase. */
  takenKeys: ReadonlySet<string>;
  chosen: PurchaseChoice | undefined;
  onChoose: (choice: PurchaseChoice | undefined) => void;
}

/** What came in, among all that the store has. */
export function PurchaseItemField({ title, ...list }: ItemListProps & { title: string }) {
  return (
    <SheetField
      icon={ChevronDown}
      placeholder={list.texts.itemPickerPlaceholder}
      modalTitle={title}
      text={list.chosen?.name ?? ""}
    >
      {(close) => (
        <ItemList
          {...list}
          onChoose={(choice) => {
            list.onChoose(choice);
            close();
          }}
        />
      )}
    </SheetField>
  );
}

function ItemList({ texts, inventory, choices = NONE_YET, takenKeys, chosen, onChoose }: ItemListProps) {
  const searchField = useRef<HTMLInputElement>(null);
  const [search, setSearch] = useState("");
  const query = useDeferredValue(search.trim());
  const found = useMemo(
    () => findChoices(choices, inventory, query).filter(({ key }) => key === chosen?.key || !takenKeys.has(key)),
    [choices, inventory, query, takenKeys, chosen],
  );
  // The first takes the choice back.
  const rows: readonly (PurchaseChoice | undefined)[] = chosen && !query ? [undefined, ...found] : found;
  return (
    <div className="flex flex-col gap-3">
      <SearchInput
        ref={searchField}
        label={`Buscar ${texts.itemFieldLabel.toLowerCase()}`}
        placeholder="Buscar..."
        value={search}
        onSearch={setSearch}
        boxClassName=""
        className={`${FIELD_STYLE} px-10`}
      />
      {rows.length > 0 ? (
        <LongList
          items={rows}
          search={query}
          readKey={(choice) => choice?.key ?? ""}
          className="h-[min(50dvh,24rem)] rounded-control border border-line"
        >
          {(choice) => (
            <ItemRow
              name={choice?.name ?? texts.itemPickerPlaceholder}
              note={choice ? texts.existenceLabel(formatStock(choice.stock)) : ""}
              isChosen={choice !== undefined && choice.key === chosen?.key}
              onPress={() => onChoose(choice)}
            />
          )}
        </LongList>
      ) : (
        <p role="status" className="py-8 text-center text-muted">
          {choices === NONE_YET ? "Cargando..." : choices.length > 0 ? texts.noMatchingItems : texts.emptyItems}
        </p>
      )}
    </div>
  );
}

const NONE_YET: readonly PurchaseChoice[] = [];

/** By its name; where none has it, by a product's codes and categories. */
function findChoices(
  choices: readonly PurchaseChoice[],
  inventory: readonly InventoryProduct[],
  query: string,
): readonly PurchaseChoice[] {
  if (!query) return choices;
  const named = searchChoices(choices, query);
  if (named.length > 0) return named;
  const productIds = new Set(findProducts(inventory, query).map(({ id }) => id));
  return choices.filter(({ productId }) => productIds.has(productId));
}

interface ItemRowProps {
  name: string;
  note: string;
  isChosen: boolean;
  onPress: () => void;
}

function ItemRow({ name, note, isChosen, onPress }: ItemRowProps) {
  return (
    <button
      type="button"
      aria-pressed={isChosen}
      onClick={onPress}
      className={`flex h-14 w-full flex-col justify-center border-line border-b px-3 text-left ${isChosen ? "bg-ink text-app" : "hover:bg-surface-2"}`}
    >
      <span className="w-full truncate font-medium">{name}</span>
      <span className="text-small tabular-nums opacity-75">{note}</span>
    </button>
  );
}
