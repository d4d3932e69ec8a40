import { ArrowDownUp, CircleX } from "lucide-react";
import { useMemo, useRef } from "react";
import { countOrders, READING_SALES } from "../../sales/records/orderCount";
import type { NamedProfile } from "../../sales/records/orderLabels";
import { FilterChip } from "../../ui/controls/FilterChip";
import { FIELD_STYLE } from "../../ui/controls/fieldStyle";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviDateField } from "../../ui/controls/QuorviDateField";
import { QuorviSelect } from "../../ui/controls/QuorviSelect";
import { SearchInput } from "../../ui/controls/SearchInput";
import { EmptyList, type ListCompleteness } from "../../ui/EmptyList";
import { EmptyPlace, showAll } from "../../ui/EmptyPlace";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { useKeyboardWedgeScanner } from "../../ui/scanner/useKeyboardWedgeScanner";
import {
  listFilterOptions,
  NO_FILTERS,
  type OrderFilterChoices,
  type OrderFilters,
  orderStatusChips,
} from "../list/orderFilters";
import type { OrderReader } from "../list/orderReader";
import type { OrderRow } from "../list/orderRow";
import { getNextOrderSortMode, type OrderSortMode, orderSortModes } from "../list/orderSorting";
import { OrderCards, type OrderCardsState } from "./OrderCards";
import { PaymentFilter } from "./PaymentFilter";
import { useFoundOrders } from "./useFoundOrders";

interface AllOrdersDialogProps {
  /** All rows of the page, sorted. */
  rows: readonly OrderRow[];
  choices: OrderFilterChoices;
  /** False while only the newest sales are loaded. */
  hasAllSales: boolean;
  historyOnDevice: ListCompleteness;
  filters: OrderFilters;
  sortMode: OrderSortMode;
  searchText: string;
  profiles: readonly NamedProfile[];
  reader: OrderReader;
  cards: OrderCardsState;
  onFilter: (filters: OrderFilters) => void;
  onChooseSortMode: (mode: OrderSortMode) => void;
  onSearch: (text: string) => void;
  /** Gets what a code reader has read. */
  onCode: (code: string) => void;
  onClose: () => void;
}

/** Every order, sale and store credit that the store ever had. */
export function AllOrdersDialog(props: AllOrdersDialogProps) {
  const { rows, hasAllSales, filters, sortMode, searchText: text, profiles, reader, cards, onFilter, onClose } = props;
  useKeyboardWedgeScanner(props.onCode);
  const query = useMemo(() => ({ text, filters, profiles }), [text, filters, profiles]);
  const found = useFoundOrders(reader, rows, query);
  const sortLabel = orderSortModes.find(({ id }) => id === sortMode)?.label ?? "";
  return (
    <QuorviModal
      isOpen
      onClose={onClose}
      title="Todos los pedidos"
      maxWidth="sm:max-w-6xl"
      mobileFull
      // The window stays at full height with few results too: otherwise the search field would move with each letter.
      bodyClassName="sm:h-dvh"
      backLayerId="orders:all"
      backLayerPriority={900}
    >
      <div className="flex flex-col gap-3">
        <Filters {...props} sortLabel={sortLabel} />
        <fieldset aria-label="Estado" className="-mx-1 flex gap-1.5 overflow-x-auto px-1 py-0.5">
          {orderStatusChips.map(({ id, label }) => (
            <FilterChip key={id} aria-pressed={filters.chip === id} onClick={() => onFilter({ ...filters, chip: id })}>
              {label}
            </FilterChip>
          ))}
        </fieldset>
        <p className="flex flex-wrap justify-between gap-x-3 text-muted text-small tabular-nums">
          <span role="status">{hasAllSales ? countOrders(found.count) : READING_SALES}</span>
          <span>Vista ordenada por {sortLabel.toLowerCase()}</span>
        </p>
        <OrderCards rows={found.rows} place="all" cards={cards} />
        {found.rows.length === 0 && (
          <EmptyList completeness={props.historyOnDevice} loadingText={READING_SALES}>
            <EmptyPlace
              text={hasAllSales ? describeNothing(text) : READING_SALES}
              action={
                rows.length > 0 &&
                showAll(() => {
                  onFilter(NO_FILTERS);
                  props.onSearch("");
                })
              }
            />
          </EmptyList>
        )}
      </div>
    </QuorviModal>
  );
}

const describeNothing = (text: string) =>
  text.trim() ? "No hay pedidos que coincidan con la búsqueda." : "No hay pedidos con este estado.";

function Filters(props: AllOrdersDialogProps & { sortLabel: string }) {
  const { choices, filters, sortMode, sortLabel, searchText, profiles, onFilter, onChooseSortMode, onSearch } = props;
  const field = useRef<HTMLInputElement>(null);
  const { cashiers, payments } = useMemo(() => listFilterOptions(choices, profiles), [choices, profiles]);
  const cashierOptions = [{ value: "", label: "Perfil" }, ...cashiers.map((value) => ({ value, label: value }))];
  return (
    <div className="grid grid-cols-2 gap-2 md:grid-cols-4">
      <QuorviSecondaryButton
        icon={ArrowDownUp}
        title="Cambiar el orden"
        onClick={() => onChooseSortMode(getNextOrderSortMode(sortMode))}
        className="px-2! text-small"
      >
        {sortLabel}
      </QuorviSecondaryButton>
      <div className="relative">
        <QuorviDateField
          value={filters.day}
          onChange={(day) => onFilter({ ...filters, day })}
          placeholder="Fecha"
          modalTitle="Filtrar pedidos por fecha"
          modalZIndex="z-600"
          clearable={false}
          className={filters.day ? "pr-11" : ""}
        />
        {filters.day && (
          <button
            type="button"
            aria-label="Borrar fecha seleccionada"
            title="Borrar fecha"
            onClick={() => onFilter({ ...filters, day: "" })}
            className="absolute top-0 right-0 grid size-11 place-items-center rounded-full bg-surface text-muted hover:text-ink"
          >
            <CircleX size={18} strokeWidth={1.8} aria-hidden />
          </button>
        )}
      </div>
      <QuorviSelect
        value={filters.cashier}
        options={cashierOptions}
        onChange={(cashier) => onFilter({ ...filters, cashier })}
        placeholder="Perfil"
        modalTitle="Filtrar por perfil"
        modalZIndex="z-600"
      />
      <PaymentFilter
        payments={payments}
        chosen={filters.payment}
        onChoose={(payment) => onFilter({ ...filters, payment })}
      />
      <SearchInput
        ref={field}
        label="Buscar pedidos"
        placeholder="Buscar pedido, cliente, cajero..."
        value={searchText}
        onSearch={onSearch}
        boxClassName="col-span-full"
        className={`${FIELD_STYLE} pr-11 pl-10`}
      />
    </div>
  );
}
