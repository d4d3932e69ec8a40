/*
 * Draws one dropdown for the order and one for the filters, and reports each choice to the parent,
 * which holds both values. The only state here is which menu is open. Choosing an order closes its
 * menu, whereas the filter form stays open so that several filters can be set in a row.
 */
import { ArrowUpDown, Check, SlidersHorizontal } from "lucide-react";
import { useState } from "react";
import { useOverlayEntry } from "../../../ui/backLayer/useOverlayEntry";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviNumberField } from "../../../ui/controls/QuorviNumberField";
import { useOutsidePress } from "../../../ui/gestures/useOutsidePress";
import { EditorialDropdownMenu } from "./EditorialDropdownMenu";
import {
  type CatalogFilters,
  type CatalogSort,
  catalogAvailabilityFilters,
  catalogSortOptions,
  countActiveFilters,
  NO_FILTERS,
} from "./editorialResults";

interface EditorialMenusProps {
  filters: CatalogFilters;
  sort: CatalogSort;
  onFilter: (filters: CatalogFilters) => void;
  onSort: (sort: CatalogSort) => void;
}

/**
 * `closest` looks at the element itself and its ancestors. `EditorialDropdownMenu` carries this
 * attribute, and so does the box around the search field in `EditorialCatalogView`, so a press
 * there counts as inside too.
 */
const isInMenus = (target: Element) => target.closest("[data-public-catalog-editorial-menu]") !== null;

/** The menus to filter and sort the products. A press outside an open menu closes it, and doesn't open a product. */
export function EditorialMenus({ filters, sort, onFilter, onSort }: EditorialMenusProps) {
  // One value for both menus, so two can't be open at once. Undefined while both are closed.
  const [openMenu, setOpenMenu] = useState<"filter" | "sort">();
  const close = () => setOpenMenu(undefined);
  useOutsidePress(isInMenus, openMenu !== undefined, close);
  // Gets the same condition and the same `close` as the outside press, so both ways of closing end
  // in the same state.
  useOverlayEntry("quorviCatalogMenu", openMenu !== undefined, close);
  // With "sort" open, pressing "sort" again closes it, and pressing "filter" switches to the other
  // menu in one step.
  const toggle = (menu: "filter" | "sort") => setOpenMenu(menu === openMenu ? undefined : menu);
  // Shown on the button, so that filters are noticed while their menu is closed: "Filtrar (2)" for
  // two, just "Filtrar" for none.
  const activeCount = countActiveFilters(filters);
  return (
    <>
      <EditorialDropdownMenu
        menuId="editorial-sort-menu"
        icon={ArrowUpDown}
        label={catalogSortOptions.find(({ value }) => value === sort)?.label ?? "Ordenar"}
        open={openMenu === "sort"}
        onToggle={() => toggle("sort")}
      >
        <div className="flex flex-col">
          {catalogSortOptions.map(({ value, label }) => (
            <OptionButton
              key={value}
              label={label}
              isChosen={value === sort}
              onChoose={() => {
                // Pressing the order that already applies reports it again and closes the menu as
                // well.
                onSort(value);
                close();
              }}
            />
          ))}
        </div>
      </EditorialDropdownMenu>
      <EditorialDropdownMenu
        menuId="editorial-filter-menu"
        align="right"
        icon={SlidersHorizontal}
        label={activeCount > 0 ? `Filtrar (${activeCount})` : "Filtrar"}
        open={openMenu === "filter"}
        onToggle={() => toggle("filter")}
      >
        <FilterForm filters={filters} onFilter={onFilter} />
      </EditorialDropdownMenu>
    </>
  );
}

/**
 * Keeps no draft: each change goes to the parent at once, and there is no button to apply it.
 * "Limpiar filtros" replaces the whole object with `NO_FILTERS`, and leaves the order alone.
 */
function FilterForm({ filters, onFilter }: Pick<EditorialMenusProps, "filters" | "onFilter">) {
  // The patch is spread last, so it wins over the current value, and the other fields stay. A new
  // minimum price keeps the availability and the maximum.
  const change = (patch: Partial<CatalogFilters>) => onFilter({ ...filters, ...patch });
  return (
    <div className="flex flex-col gap-4">
      <fieldset>
        <legend className="mb-1 font-semibold">Disponibilidad</legend>
        <div className="grid grid-cols-2 gap-x-2">
          {catalogAvailabilityFilters.map(({ value, label }) => (
            <OptionButton
              key={value}
              label={label}
              isChosen={value === filters.availability}
              onChoose={() => change({ availability: value })}
            />
          ))}
        </div>
      </fieldset>
      <fieldset>
        <legend className="mb-1 font-semibold">Precio</legend>
        <div className="grid grid-cols-2 gap-2">
          <QuorviNumberField
            label="Desde"
            allowDecimal
            isMoney
            value={filters.minimumPrice}
            onChange={({ target }) => change({ minimumPrice: target.value })}
          />
          <QuorviNumberField
            label="Hasta"
            allowDecimal
            isMoney
            value={filters.maximumPrice}
            onChange={({ target }) => change({ maximumPrice: target.value })}
          />
        </div>
      </fieldset>
      <QuorviSecondaryButton onClick={() => onFilter(NO_FILTERS)}>Limpiar filtros</QuorviSecondaryButton>
    </div>
  );
}

interface OptionButtonProps {
  label: string;
  isChosen: boolean;
  onChoose: () => void;
}

/**
 * `aria-pressed` tells assistive technology about the choice and also selects the bold style.
 * Pressing a chosen option calls `onChoose` again and doesn't clear it.
 */
function OptionButton({ label, isChosen, onChoose }: OptionButtonProps) {
  return (
    <button
      type="button"
      aria-pressed={isChosen}
      onClick={onChoose}
      className="flex min-h-11 items-center justify-between gap-2 rounded-control px-2 text-left hover:bg-surface-2 aria-pressed:font-semibold"
    >
      {label}
      {isChosen && <Check size={16} aria-hidden className="shrink-0" />}
    </button>
  );
}
