/*
 * Reads a store's products, sorts them by name and lists them with checkboxes under a search
 * field. The hook below does the reading and reports products, failure and a way to retry. The
 * selection belongs to the parent: a click hands over a new set and the parent passes it back in.
 */
import { useEffect, useMemo, useState } from "react";
import { normalizeSearchText } from "../../core/rules/search";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { QuorviCheckbox } from "../../ui/controls/QuorviToggles";
import { LongList } from "../../ui/longList/LongList";
import { readStoreProducts } from "./importStore";

interface ProductPickerProps {
  storeId: string;
  selectedIds: ReadonlySet<string>;
  onChange: (selectedIds: ReadonlySet<string>) => void;
}

/** Chooses any number of a store's products, as the cloud has them. */
export function ProductPicker({ storeId, selectedIds, onChange }: ProductPickerProps) {
  const { products, hasFailed, tryAgain } = useStoreProducts(storeId);
  const [search, setSearch] = useState("");
  // Both sides are normalized the same way before they are compared. Searching only narrows what
  // is listed: ids that are selected but hidden stay selected and still count in the label.
  const shown = useMemo(() => {
    const wanted = normalizeSearchText(search);
    return (products ?? []).filter(({ name }) => normalizeSearchText(name).includes(wanted));
  }, [products, search]);

  // Has to come before the check for missing products: after a failed first read there are none,
  // and the loading text would stay instead of the retry button.
  if (hasFailed) {
    return (
      <div role="alert" className="flex flex-wrap items-center justify-between gap-2">
        <p className="text-bad">No se pudieron leer los productos.</p>
        <QuorviSecondaryButton onClick={tryAgain}>Reintentar</QuorviSecondaryButton>
      </div>
    );
  }
  if (!products) return <p className="text-muted">Cargando productos...</p>;
  if (products.length === 0) return <p className="text-muted">Esta tienda no tiene productos.</p>;
  const toggle = (id: string) => {
    // The parent's set is read-only and React notices a change by identity, so a copy is changed
    // instead.
    const next = new Set(selectedIds);
    // Set.delete tells whether the id was there. From {a, b}, toggling b gives {a}, and toggling c
    // gives {a, b, c}.
    if (!next.delete(id)) next.add(id);
    onChange(next);
  };
  return (
    <div className="flex flex-col gap-2">
      <QuorviTextField
        type="search"
        label={`Productos (${selectedIds.size} de ${products.length})`}
        placeholder="Buscar"
        value={search}
        onChange={({ target }) => setSearch(target.value)}
      />
      <LongList items={shown} readKey={({ id }) => id} className="h-56 rounded-control border border-line px-3">
        {({ id, name }) => (
          <QuorviCheckbox
            label={<span className="block truncate">{name}</span>}
            checked={selectedIds.has(id)}
            onChange={() => toggle(id)}
          />
        )}
      </LongList>
    </div>
  );
}

function useStoreProducts(storeId: string) {
  // Undefined means not read yet, while an empty array means that the store has no products. A new
  // storeId doesn't clear the old list, so the import dialog gives the picker a key and mounts it
  // anew for each source.
  const [products, setProducts] = useState<InventoryProduct[]>();
  const [hasFailed, setHasFailed] = useState(false);
  const [attempt, setAttempt] = useState(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each attempt reads anew
  useEffect(() => {
    // Belongs to this run of the effect. An answer that arrives after the store or the attempt has
    // changed, or after unmounting, is ignored.
    let isCurrent = true;
    setHasFailed(false);
    readStoreProducts(storeId).then(
      (read) => isCurrent && setProducts(read.sort((one, other) => one.name.localeCompare(other.name))),
      () => isCurrent && setHasFailed(true),
    );
    return () => {
      isCurrent = false;
    };
  }, [storeId, attempt]);
  // The number itself isn't used for reading; raising it is what makes the effect run again.
  return { products, hasFailed, tryAgain: () => setAttempt(attempt + 1) };
}
