/*
 * Shows the searchable list in which the products of a movement report are marked. The parent owns
 * the selection and the search: a tap on a row or on the buttons for all and none hands it a
 * complete new list of ids, and typed or scanned text goes up to it and returns as a prop. The
 * list is sorted once for a given set of products and then narrowed by a deferred copy of the
 * search, so that typing doesn't wait for the rows.
 */
import { Check } from "lucide-react";
import { useDeferredValue, useMemo, useRef } from "react";
import { firstText, nameOrDefault, toText } from "../../core/rules/text";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { SearchInput } from "../../ui/controls/SearchInput";
import { EmptyPlace, showAll } from "../../ui/EmptyPlace";
import { LongList } from "../../ui/longList/LongList";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { useKeyboardWedgeScanner } from "../../ui/scanner/useKeyboardWedgeScanner";
import { listReportedProducts } from "./generateReport";
import type { MovementReportLabels } from "./movementTexts";
import { matchesMovementProductSearch } from "./productSearch";

interface MovementProductPickerProps {
  labels: MovementReportLabels;
  products: readonly InventoryProduct[];
  selectedIds: readonly string[];
  onSelect: (selectedIds: string[]) => void;
  search: string;
  onSearch: (search: string) => void;
  onClose: () => void;
}

/** Chooses the products of a report. People who look for several can go on typing between them. */
export function MovementProductPicker(props: MovementProductPickerProps) {
  const { labels, products, selectedIds, onSelect, search, onSearch, onClose } = props;
  const searchField = useRef<HTMLInputElement>(null);
  // A scanned code takes the place of the search text. It narrows the list but marks nothing by
  // itself.
  useKeyboardWedgeScanner(onSearch);
  // The field shows `search` at once, while the rows may lag a little behind. The list gets this
  // same value as its search, so that it fits the rows it shows.
  const query = useDeferredValue(search);
  const listed = useMemo(() => sortByName(listReportedProducts(products)), [products]);
  const found = useMemo(
    () => listed.filter((product) => matchesMovementProductSearch(product, query)),
    [listed, query],
  );
  // Lets a row look up its mark without going through the whole selection.
  const selected = useMemo(() => new Set(selectedIds), [selectedIds]);

  const toggle = (id: string) => {
    // Makes a new array in both cases and leaves the prop alone: with "a" and "b" selected,
    // toggling "b" gives just "a", and toggling "c" gives "a", "b", "c".
    onSelect(selected.has(id) ? selectedIds.filter((each) => each !== id) : [...selectedIds, id]);
    // Waits for the next frame, after the update that the tap caused. The field may be gone by
    // then, hence the optional call, and `preventScroll` keeps the view where it is.
    requestAnimationFrame(() => searchField.current?.focus({ preventScroll: true }));
  };
  return (
    <QuorviModal
      isOpen
      mobileFull
      title={labels.pickerTitle}
      backLayerId="inventory:movement-products"
      backLayerPriority={870}
      bodyClassName="flex flex-col gap-3"
      onClose={onClose}
    >
      <SearchInput
        ref={searchField}
        label={labels.searchPlaceholder}
        placeholder={labels.searchPlaceholder}
        value={search}
        onSearch={onSearch}
        boxClassName="shrink-0"
        className="h-11 w-full rounded-control border border-line bg-surface pr-11 pl-10 text-field"
      />
      <div className="flex shrink-0 flex-wrap items-center justify-between gap-2">
        <p className="text-muted text-small tabular-nums">{selectedIds.length} seleccionados</p>
        <div className="flex gap-2">
          <QuorviSecondaryButton onClick={() => onSelect(listed.map(({ id }) => id))}>
            Marcar todos
          </QuorviSecondaryButton>
          <QuorviSecondaryButton onClick={() => onSelect([])}>Limpiar</QuorviSecondaryButton>
        </div>
      </div>
      {found.length > 0 ? (
        <LongList
          items={found}
          readKey={({ id }) => id}
          search={query}
          className="h-[50dvh] shrink rounded-card border border-line max-sm:h-auto max-sm:min-h-40 max-sm:flex-1"
        >
          {(product) => (
            <ProductToggle
              product={product}
              fallbackName={labels.itemFallback}
              isSelected={selected.has(product.id)}
              onToggle={toggle}
            />
          )}
        </LongList>
      ) : (
        <EmptyPlace text={labels.emptySearch} action={search !== "" && showAll(() => onSearch(""))} />
      )}
      <QuorviPrimaryButton className="mt-auto shrink-0" onClick={onClose}>
        Listo
      </QuorviPrimaryButton>
    </QuorviModal>
  );
}

/**
 * Spanish order puts "Ñ" after "N" and "Árbol" before "Banco"; a plain comparison of characters
 * would move both behind "Z".
 */
const spanishOrder = new Intl.Collator("es");

function sortByName(products: readonly InventoryProduct[]): InventoryProduct[] {
  // The names are cleaned once for each product instead of in each comparison. As `map` makes a
  // new array, sorting it in place doesn't disturb the list that was passed in.
  return products
    .map((product) => ({ product, name: toText(product.name).trim() }))
    .sort((first, second) => spanishOrder.compare(first.name, second.name))
    .map(({ product }) => product);
}

interface ProductToggleProps {
  product: InventoryProduct;
  fallbackName: string;
  isSelected: boolean;
  onToggle: (id: string) => void;
}

/**
 * `aria-pressed` carries the state for screen readers, from which the check mark is hidden.
 * Preventing the default of the press stops only the change of focus; the click still arrives and
 * toggles the product.
 */
function ProductToggle({ product, fallbackName, isSelected, onToggle }: ProductToggleProps) {
  return (
    <button
      type="button"
      aria-pressed={isSelected}
      // The search field keeps the focus.
      onPointerDown={(event) => event.preventDefault()}
      onMouseDown={(event) => event.preventDefault()}
      onClick={() => onToggle(product.id)}
      className="flex h-14 w-full items-center gap-3 border-line border-b px-3 text-left hover:bg-surface-2"
    >
      <span className="min-w-0 flex-1">
        <span className="block truncate font-medium">{nameOrDefault(product.name, fallbackName)}</span>
        <span className="block truncate text-muted text-small">{firstText(product.barcode, product.sku)}</span>
      </span>
      {isSelected && <Check size={20} aria-hidden className="shrink-0 text-good" />}
    </button>
  );
}
