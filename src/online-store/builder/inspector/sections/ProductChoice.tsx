/*
 * Searches products by name or category and keeps the chosen ones as an ordered list of ids. The
 * caller owns that list: adding, moving and removing each pass a complete new array to onChange.
 * Two forms of id meet here, since products carry their catalog id while the chosen list holds
 * what toPremiumId makes of it, so every comparison converts the catalog id first. The search part
 * keeps only the typed text and reports a catalog id, which is converted as it is added.
 */
import { ArrowDown, ArrowUp, Trash2 } from "lucide-react";
import { useDeferredValue, useMemo, useState } from "react";
import type { StorefrontItem } from "../../../../catalog/snapshot/storefrontCatalog";
import { createRecordSearch } from "../../../../core/rules/recordSearch";
import { toPremiumId } from "../../../../store-design/documentText";
import { SearchInput } from "../../../../ui/controls/SearchInput";
import { COMBO_ROW_STYLE, useComboBox } from "../../../../ui/controls/useComboBox";
import { FIELD } from "../../controls/fields";
import { SmallIconButton } from "../../controls/SmallIconButton";
import { moveItem } from "../itemIds";

/** Somebody who sees this many results types another word. */
const MOST_FOUND = 8;

const findProducts = createRecordSearch(({ name, categoryName }: StorefrontItem) => [[name], [categoryName]]);

interface ProductChoiceProps {
  products: readonly StorefrontItem[];
  /** The ids as the document stores them, in the order in which buyers see the products. */
  chosenIds: readonly string[];
  onChange: (ids: string[]) => void;
}

/** Lets the owner choose single products by their names. */
export function ProductChoice({ products, chosenIds, onChange }: ProductChoiceProps) {
  // Keyed by the converted id, because the chosen ids are looked up in it. A key made of the
  // catalog id would miss wherever the two forms differ.
  const names = useMemo(() => new Map(products.map(({ id, name }) => [toPremiumId(id, ""), name])), [products]);
  // moveItem needs objects with an id, so the plain ids are wrapped here and unwrapped again in
  // `move`.
  const chosen = chosenIds.map((id) => ({ id }));
  const move = (id: string, offset: -1 | 1) => {
    const moved = moveItem(chosen, id, offset);
    if (moved) onChange(moved.map((product) => product.id));
  };
  return (
    <div className="flex flex-col gap-2">
      <ProductSearch
        products={products}
        chosenIds={chosenIds}
        onChoose={(id) => onChange([...chosenIds, toPremiumId(id, "")])}
      />
      {chosen.length > 0 && (
        <ol aria-label="Productos elegidos" className="rounded-control border border-line">
          {chosen.map(({ id }, place) => {
            // A chosen id without a matching product keeps its row, so the owner can still see,
            // move or remove it.
            const name = names.get(id) ?? `${id} (no publicado)`;
            return (
              <li key={id} className="flex items-center border-line pl-2.5 text-small not-last:border-b">
                <span className="min-w-0 flex-1 truncate">{name}</span>
                <SmallIconButton
                  icon={ArrowUp}
                  name={`Subir ${name}`}
                  disabled={place === 0}
                  onClick={() => move(id, -1)}
                />
                <SmallIconButton
                  icon={ArrowDown}
                  name={`Bajar ${name}`}
                  disabled={place === chosen.length - 1}
                  onClick={() => move(id, 1)}
                />
                <SmallIconButton
                  icon={Trash2}
                  name={`Quitar ${name}`}
                  onClick={() => onChange(chosenIds.filter((other) => other !== id))}
                />
              </li>
            );
          })}
        </ol>
      )}
    </div>
  );
}

interface ProductSearchProps extends Pick<ProductChoiceProps, "products" | "chosenIds"> {
  onChoose: (id: string) => void;
}

/** Finds products by name. The field stays ready for the next name after each choice. */
function ProductSearch({ products, chosenIds, onChoose }: ProductSearchProps) {
  const [text, setText] = useState("");
  const typed = text.trim();
  // May lag behind the typed text while React is busy, which keeps typing smooth when the list of
  // products is long.
  const settled = useDeferredValue(typed);
  const combo = useComboBox({ isListed: typed !== "", isOpenQuestion: true, onOpen: () => undefined });
  // While `isAwaited` is set, the current text is searched at once instead of the deferred one, so
  // the rows belong to what the field shows.
  const query = combo.isAwaited ? typed : settled;
  // An empty query gives no results instead of all products. The filter passes over products that
  // are already chosen, comparing converted ids, so a choice isn't offered a second time. The
  // search runs again when the chosen ids change, which brings a removed product back into the
  // results.
  const found = useMemo(() => {
    const taken = new Set(chosenIds);
    return query ? findProducts(products, query, MOST_FOUND, ({ id }) => !taken.has(toPremiumId(id, ""))) : [];
  }, [products, query, chosenIds]);
  const choose = (id: string) => {
    onChoose(id);
    // Emptying the text also takes the results away once the query follows, as they are only drawn
    // for a query that isn't empty.
    setText("");
  };
  return (
    <div>
      <SearchInput
        {...combo.field}
        label="Buscar un producto"
        placeholder="Buscar un producto para agregarlo"
        value={text}
        onSearch={setText}
        boxClassName="[&>svg]:top-2! pointer-coarse:[&>svg]:top-3!"
        className={`px-9! ${FIELD}`}
      />
      {query && (
        <div
          id={combo.listId}
          role="listbox"
          aria-label="Productos encontrados"
          className="mt-1 rounded-control border border-line p-1"
        >
          {found.map(({ id, name, categoryName }) => (
            <button
              key={id}
              type="button"
              {...combo.getRow(id)}
              // Keeps the focus in the search field.
              onPointerDown={(event) => event.preventDefault()}
              onMouseDown={(event) => event.preventDefault()}
              onClick={() => choose(id)}
              className={`flex items-center justify-between gap-2 text-small ${COMBO_ROW_STYLE} min-h-9!`}
            >
              <span className="min-w-0 truncate">{name}</span>
              <span className="max-w-2/5 shrink-0 truncate text-caption text-muted">{categoryName}</span>
            </button>
          ))}
          {found.length === 0 && <p className="px-3 py-2 text-muted text-small">Ningún producto se llama así.</p>}
        </div>
      )}
    </div>
  );
}
