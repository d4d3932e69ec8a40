import { useEffect, useMemo, useRef, useState } from "react";
import { normalizeSearchText } from "../../core/rules/search";
import type { InventoryProduct } from "../../inventory/model/productRecord";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { QuorviCheckbox } from "../../ui/controls/QuorviToggles";
import { useRowWindow } from "../../ui/longList/useRowWindow";
import { readStoreProducts } from "./importStore";

interface ProductPickerProps {
  storeId: string;
  selectedIds: ReadonlySet<string>;
  onChange: (selectedIds: ReadonlySet<string>) => void;
}

/** Any number of a store's products, as the cloud has them. */
export function ProductPicker({ storeId, selectedIds, onChange }: ProductPickerProps) {
  const { products, hasFailed, tryAgain } = useStoreProducts(storeId);
  const [search, setSearch] = useState("");
  const shown = useMemo(() => {
    const wanted = normalizeSearchText(search);
    return (products ?? []).filter(({ name }) => normalizeSearchText(name).includes(wanted));
  }, [products, search]);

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
    const next = new Set(selectedIds);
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
      <ProductChecks products={shown} selectedIds={selectedIds} onToggle={toggle} />
    </div>
  );
}

interface ProductChecksProps {
  products: readonly InventoryProduct[];
  selectedIds: ReadonlySet<string>;
  onToggle: (id: string) => void;
}

/** A store can have ten thousands of products: only those in sight are in the page. */
function ProductChecks({ products, selectedIds, onToggle }: ProductChecksProps) {
  const scroller = useRef<HTMLDivElement>(null);
  const { firstRow, lastRow, rowHeight, followScroll } = useRowWindow(scroller, {
    hasRows: products.length > 0,
    itemSelector: "li",
    gapPx: 0,
  });
  return (
    <div
      ref={scroller}
      onScroll={followScroll}
      className="h-56 overflow-y-auto overscroll-contain rounded-control border border-line px-3"
    >
      <ul className="relative" style={{ height: products.length * rowHeight }}>
        {products.slice(firstRow, lastRow + 1).map(({ id, name }, index) => (
          <li key={id} className="absolute inset-x-0" style={{ top: (firstRow + index) * rowHeight }}>
            <QuorviCheckbox
              label={<span className="block truncate">{name}</span>}
              checked={selectedIds.has(id)}
              onChange={() => onToggle(id)}
            />
          </li>
        ))}
      </ul>
    </div>
  );
}

function useStoreProducts(storeId: string) {
  const [products, setProducts] = useState<InventoryProduct[]>();
  const [hasFailed, setHasFailed] = useState(false);
  const [attempt, setAttempt] = useState(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each attempt reads anew
  useEffect(() => {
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
  return { products, hasFailed, tryAgain: () => setAttempt(attempt + 1) };
}
