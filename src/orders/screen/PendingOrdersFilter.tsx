import { Check, ListFilter } from "lucide-react";
import { useId, useRef } from "react";
import { FIELD_STYLE } from "../../ui/controls/fieldStyle";
import { SearchInput } from "../../ui/controls/SearchInput";
import { useDropdown } from "../../ui/menu/useDropdown";
import { type OrderSortMode, orderSortModes } from "../list/orderSorting";

interface PendingOrdersFilterProps {
  sortMode: OrderSortMode;
  searchText: string;
  isSearching: boolean;
  onChooseSortMode: (mode: OrderSortMode) => void;
  onSearch: (text: string) => void;
}

/** Sorts the whole page and searches it. It stays open while somebody tries what suits them. */
export function PendingOrdersFilter(props: PendingOrdersFilterProps) {
  const { sortMode, searchText, isSearching, onChooseSortMode, onSearch } = props;
  const { box, isOpen, toggle } = useDropdown({ id: "orders:pending-filter", label: "Filtrar y ordenar" });
  const field = useRef<HTMLInputElement>(null);
  const helpId = useId();
  const isActive = isSearching || sortMode !== "recent";
  return (
    <div ref={box} data-orders-pending-filter="true" className="relative shrink-0">
      <button
        type="button"
        aria-label="Filtrar y ordenar pedidos pendientes"
        title="Filtrar y ordenar"
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        onClick={toggle}
        className={`grid size-11 place-items-center rounded-control border ${isActive ? "border-transparent bg-chosen text-on-chosen" : "border-line bg-surface hover:border-ink"}`}
      >
        <ListFilter size={18} aria-hidden />
      </button>
      {isOpen && (
        <div
          role="dialog"
          aria-label="Filtrar y ordenar"
          className="absolute top-full right-0 z-50 mt-1 w-80 max-w-[calc(100vw-1.5rem)] rounded-card border border-line bg-surface p-3 shadow-lg"
        >
          <h3 className="px-3 font-semibold text-small">Ordenar</h3>
          {orderSortModes.map(({ id, label }) => (
            <button
              key={id}
              type="button"
              aria-pressed={id === sortMode}
              onClick={() => onChooseSortMode(id)}
              className={`flex min-h-11 w-full items-center justify-between rounded-control px-3 text-left hover:bg-surface-2 ${id === sortMode ? "bg-surface-2 font-semibold" : ""}`}
            >
              {label}
              {id === sortMode && <Check size={18} aria-hidden />}
            </button>
          ))}
          <h3 className="mt-3 mb-1.5 px-3 font-semibold text-small">Búsqueda inteligente</h3>
          <SearchInput
            ref={field}
            label="Búsqueda inteligente"
            placeholder="Nombre, pedido, fecha, pago, transportadora"
            aria-describedby={helpId}
            value={searchText}
            onSearch={onSearch}
            boxClassName=""
            className={`${FIELD_STYLE} pr-11 pl-10`}
          />
          <p id={helpId} className="mt-1.5 px-3 text-muted text-small">
            Busca por cliente, pedido, fecha, tipo de pago o transportadora.
          </p>
        </div>
      )}
    </div>
  );
}
