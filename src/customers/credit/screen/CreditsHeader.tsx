import { CalendarDays, HandCoins, Search } from "lucide-react";
import { useRef, useState } from "react";
import { formatMoney } from "../../../core/rules/money";
import { normalizeSearchText } from "../../../core/rules/search";
import { FIELD_STYLE } from "../../../ui/controls/fieldStyle";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviDateField } from "../../../ui/controls/QuorviDateField";
import { QuorviSegmentedControl } from "../../../ui/controls/QuorviSegmentedControl";
import { SearchInput } from "../../../ui/controls/SearchInput";
import { PageHead } from "../../../ui/PageHead";
import type { CreditTab, DayRange } from "../creditList";

export interface CreditFilters extends DayRange {
  tab: CreditTab;
  text: string;
}

const NOTHING_SEARCHED = { text: "", start: "", end: "" };
export const NO_FILTERS: CreditFilters = { tab: "active", ...NOTHING_SEARCHED };

const TABS = [
  { value: "active", label: "Activos" },
  { value: "paid", label: "Pagados" },
  { value: "all", label: "Todos" },
] as const;

interface CreditsHeaderProps {
  filters: CreditFilters;
  onFilter: (filters: CreditFilters) => void;
  shownCount: number;
  /** The number of credits in the chosen tab, without the search. */
  count: number;
  /** What is owed for the shown credits. Missing until all credits are here. */
  owed: number | undefined;
}

export function CreditsHeader(props: CreditsHeaderProps) {
  const { filters, onFilter } = props;
  const [isSearchOpen, setIsSearchOpen] = useState(false);
  const isFiltered = normalizeSearchText(filters.text) !== "" || filters.start !== "" || filters.end !== "";
  return (
    <>
      <PageHead
        icon={HandCoins}
        title="Fiados por cobrar"
        text="Seguimiento de abonos, saldos y recordatorios."
        actions={
          <>
            <QuorviSegmentedControl
              aria-label="Fiados que se muestran"
              value={filters.tab}
              options={TABS}
              onChange={(tab) => onFilter({ ...filters, tab })}
              className="min-w-0 flex-1"
            />
            <FilterButton
              icon={Search}
              label="Buscar fiados"
              isOpen={isSearchOpen}
              isMarked={isSearchOpen || isFiltered}
              onClick={() => setIsSearchOpen(!isSearchOpen)}
            />
          </>
        }
      />
      {isSearchOpen && <SearchPanel {...props} isFiltered={isFiltered} />}
    </>
  );
}

function SearchPanel({
  filters,
  onFilter,
  shownCount,
  count,
  owed,
  isFiltered,
}: CreditsHeaderProps & { isFiltered: boolean }) {
  const field = useRef<HTMLInputElement>(null);
  const [areDaysOpen, setAreDaysOpen] = useState(false);
  const { text, start, end } = filters;
  return (
    <section aria-label="Buscar fiados" className="flex flex-col gap-2 rounded-card border border-line bg-surface p-3">
      <div className="flex gap-2">
        <SearchInput
          ref={field}
          autoFocus
          label="Buscar cliente, factura o pedido..."
          clearLabel="Limpiar búsqueda"
          placeholder="Buscar cliente, factura o pedido..."
          value={text}
          onSearch={(typed) => onFilter({ ...filters, text: typed })}
          boxClassName="min-w-0 flex-1"
          className={`${FIELD_STYLE} pr-11 pl-10`}
        />
        <FilterButton
          icon={CalendarDays}
          label="Filtrar por fecha"
          isOpen={areDaysOpen}
          isMarked={areDaysOpen || start !== "" || end !== ""}
          onClick={() => setAreDaysOpen(!areDaysOpen)}
        />
      </div>
      {areDaysOpen && (
        <div className="grid grid-cols-2 gap-2 sm:grid-cols-[1fr_1fr_auto]">
          <QuorviDateField
            value={start}
            onChange={(day) => onFilter({ ...filters, start: day })}
            placeholder="Fecha inicial"
            modalTitle="Fecha inicial"
          />
          <QuorviDateField
            value={end}
            onChange={(day) => onFilter({ ...filters, end: day })}
            placeholder="Fecha final"
            modalTitle="Fecha final"
          />
          <QuorviSecondaryButton
            disabled={!isFiltered}
            onClick={() => {
              onFilter({ ...filters, ...NOTHING_SEARCHED });
              setAreDaysOpen(false);
            }}
            className="max-sm:col-span-2"
          >
            Limpiar
          </QuorviSecondaryButton>
        </div>
      )}
      {isFiltered && (
        <p role="status" className="text-muted text-small tabular-nums">
          Mostrando {shownCount} de {count} fiados del filtro actual.{" "}
          {owed !== undefined && <span className="inline-block text-ink">Por cobrar: {formatMoney(owed)}.</span>}
        </p>
      )}
    </section>
  );
}

interface FilterButtonProps {
  icon: typeof Search;
  label: string;
  isOpen: boolean;
  isMarked: boolean;
  onClick: () => void;
}

function FilterButton({ label, isOpen, isMarked, ...button }: FilterButtonProps) {
  return (
    <QuorviSecondaryButton
      {...button}
      title={label}
      aria-label={label}
      aria-expanded={isOpen}
      className={`w-11 shrink-0 self-center px-0! ${isMarked ? "border-ink!" : ""}`}
    />
  );
}
