import { FilterChip } from "../../../ui/controls/FilterChip";
import { type CustomOrderFilter, FILTER_LIST } from "./useCustomOrderFilter";

/** Narrows the list to orders at a certain step of the work. */
export function CustomOrderFilterBar({ filter }: { filter: CustomOrderFilter }) {
  const { chips, activeId, select, isReorderMode, getItemProps } = filter;
  return (
    <fieldset
      aria-label="Filtrar encargos por estado"
      data-quorvi-reorder-scroll={FILTER_LIST}
      data-quorvi-custom-order-status-filters="true"
      data-quorvi-filter-reorder-mode={isReorderMode}
      className="-mx-3 flex gap-2 overflow-x-auto px-3 py-0.5 [scrollbar-width:none] sm:-mx-4 sm:px-4"
    >
      {chips.map(({ id, label, color }) => (
        <FilterChip
          key={id}
          {...getItemProps(id)}
          data-quorvi-filter-option={id}
          aria-pressed={id === activeId}
          onClick={() => !isReorderMode && select(id)}
        >
          {color && (
            <span
              aria-hidden
              className="size-2.5 rounded-full outline-1 outline-muted"
              style={{ backgroundColor: color }}
            />
          )}
          {label}
        </FilterChip>
      ))}
    </fieldset>
  );
}
