/*
 * Lets somebody tick products in a dialog, found by typing or by a code reader. The selection
 * belongs to the parent: each press sends it a complete new list of ids at once, so the button at
 * the bottom merely closes, and closing in another way keeps the choice too. The rows come from
 * the shell's inventory, narrowed by the search, and are matched to the selection by their
 * normalized ids.
 */
import { Check } from "lucide-react";
import { useMemo, useState } from "react";
import { formatMoney } from "../../core/rules/money";
import { toText } from "../../core/rules/text";
import { isRegularProductItem } from "../../goods/model/itemKinds";
import { findProducts } from "../../goods/model/productListing";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { SearchInput } from "../../ui/controls/SearchInput";
import { EmptyPlace, showAll } from "../../ui/EmptyPlace";
import { LongList } from "../../ui/longList/LongList";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { useKeyboardWedgeScanner } from "../../ui/scanner/useKeyboardWedgeScanner";
import { usePosShell } from "../state/PosSaleProvider";
import { getCampaignProductPrice } from "./campaignProducts";
import { normalizePromotionKey } from "./promotionCampaigns";

/** With more products than this, people search by name. */
const MOST_SHOWN = 300;

interface CampaignProductPickerProps {
  title?: string;
  /**
   * Expected in the form that normalizePromotionKey gives, because rows are looked up by that key.
   * An id written otherwise would appear as not chosen.
   */
  selectedIds: readonly string[];
  onChange: (selectedIds: string[]) => void;
  onClose: () => void;
}

/** Products of a campaign, found by the same words as on the sale screen. */
export function CampaignProductPicker({
  title = "Productos de la campaña",
  selectedIds,
  onChange,
  onClose,
}: CampaignProductPickerProps) {
  const inventory = usePosShell(({ data }) => data.activeInventory);
  const [search, setSearch] = useState("");
  // A scanned code takes the place of the whole search text; it isn't added to what was there.
  useKeyboardWedgeScanner(setSearch);
  // A press on a row changes the selection but neither of these two, so the list isn't searched
  // and sorted again for each tick.
  const shown = useMemo(() => listShownProducts(inventory, search), [inventory, search]);
  const selected = new Set(selectedIds);
  // Taking one away keeps the order of the others, and a new one goes to the end: from "a, b",
  // pressing "a" leaves "b", and pressing it again gives "b, a".
  const toggle = (key: string) =>
    onChange(selected.has(key) ? selectedIds.filter((id) => id !== key) : [...selectedIds, key]);

  // The count and the button that removes all of them work on the whole selection, including
  // products that the present search doesn't show.
  return (
    <QuorviModal
      isOpen
      onClose={onClose}
      title={title}
      maxWidth="sm:max-w-lg"
      mobileFull
      bodyClassName="flex flex-col gap-3"
    >
      <SearchInput
        label="Buscar productos"
        placeholder="Buscar por nombre, categoría o código"
        value={search}
        onSearch={setSearch}
        boxClassName="shrink-0"
      />
      <div className="flex min-h-11 shrink-0 items-center justify-between gap-2">
        <p role="status" className="text-muted tabular-nums">
          {selectedIds.length} seleccionados
        </p>
        {selectedIds.length > 0 && (
          <QuorviSecondaryButton onClick={() => onChange([])}>Quitar todos</QuorviSecondaryButton>
        )}
      </div>
      {shown.length > 0 ? (
        <LongList
          items={shown}
          search={search}
          readKey={({ id }) => id}
          className="h-96 flex-1 rounded-control border border-line"
        >
          {(product) => {
            // The same key serves for the tick and for the press. With the raw id in one of them,
            // a row could look chosen and yet be added again instead of removed.
            const key = normalizePromotionKey(product.id);
            return <ProductChoice product={product} isSelected={selected.has(key)} onPress={() => toggle(key)} />;
          }}
        </LongList>
      ) : (
        <EmptyPlace text="No hay productos que coincidan." action={search !== "" && showAll(() => setSearch(""))} />
      )}
      <QuorviPrimaryButton onClick={onClose} className="shrink-0">
        Listo
      </QuorviPrimaryButton>
    </QuorviModal>
  );
}

/** The products to show. Only those are looked at and sorted: thousands would keep a phone waiting. */
function listShownProducts(inventory: readonly InventoryProduct[], search: string): InventoryProduct[] {
  const shown: InventoryProduct[] = [];
  // The limit counts only what passes the filter, so other kinds of items use up no places. It
  // cuts before the sort: of 1,000 matches, the list has the first 300 found, put in order by
  // name, and not the first 300 of the alphabet.
  for (const product of findProducts(inventory, search)) {
    if (isRegularProductItem(product)) shown.push(product);
    if (shown.length === MOST_SHOWN) break;
  }
  // Sorts in place, which is allowed because the array was made here; the inventory keeps its own
  // order.
  return shown.sort((one, other) => toText(one.name).localeCompare(toText(other.name), "es-CO"));
}

interface ProductChoiceProps {
  product: InventoryProduct;
  isSelected: boolean;
  onPress: () => void;
}

function ProductChoice({ product, isSelected, onPress }: ProductChoiceProps) {
  const category = product.categoryName || product.category;
  return (
    <button
      type="button"
      aria-pressed={isSelected}
      onClick={onPress}
      className="flex w-full items-center gap-3 border-line border-b px-3 py-2 text-left hover:bg-surface-2"
    >
      <span className="min-w-0 flex-1">
        <span className="block truncate font-medium">{product.name || "Producto"}</span>
        <span className="block truncate text-muted text-small tabular-nums">
          {formatMoney(getCampaignProductPrice(product))}
          {category && ` | ${category}`}
        </span>
      </span>
      <Check size={20} aria-hidden className={`shrink-0 ${isSelected ? "" : "invisible"}`} />
    </button>
  );
}
