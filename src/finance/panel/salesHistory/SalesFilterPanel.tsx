/*
 * Draws the fields that narrow the sales history. It keeps no filter values itself: each field
 * shows what the caller passes in, and each change goes back through onFilter, to return as new
 * props. While it is on the page it also takes part in "back" navigation.
 */
import { useId } from "react";
import { useBackLayer } from "../../../ui/backLayer/useBackLayer";
import { LabelledField } from "../../../ui/controls/LabelledField";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviDateField } from "../../../ui/controls/QuorviDateField";
import { QuorviTextField } from "../../../ui/controls/QuorviFields";
import { NO_SALES_FILTERS, type SalesFilters } from "./salesHistoryView";
import { getSaleTexts } from "./saleTexts";

interface SalesFilterPanelProps {
  filters: SalesFilters;
  activeFilterCount: number;
  restaurantMode: boolean;
  /**
   * Receives the complete set of filters, not just the changed one, so the caller can replace what
   * it has.
   */
  onFilter: (filters: SalesFilters) => void;
  onClose: () => void;
}

/** "Back" closes the filters before the history around them. */
export function SalesFilterPanel(props: SalesFilterPanelProps) {
  const { filters, activeFilterCount, restaurantMode, onFilter, onClose } = props;
  // Prefixes the ids of the text fields, so they stay unique on the page.
  const panelId = useId();
  const texts = getSaleTexts(restaurantMode);
  // Always open, because SalesHistoryDialog mounts the panel only while the filters are unfolded.
  // Its priority lies between the history's 930 and the sale detail's 940.
  useBackLayer({ id: "finance:sales-filters", label: "Filtros", priority: 935, isOpen: true, close: onClose });
  // The names are keys of SalesFilters. With "as const" they keep their literal types, so that
  // filters[name] can be checked and a misspelt name doesn't compile.
  const days = [
    { name: "from", label: "Desde", modalTitle: "Fecha desde" },
    { name: "to", label: "Hasta", modalTitle: "Fecha hasta" },
  ] as const;
  // The order matters for the layout: on narrow screens the two days share a line, the customer
  // takes a whole one, and seller and number share the next. From lg on, all five stand side by
  // side.
  const fields = [
    { name: "customer", label: texts.customer, placeholder: texts.customerHint },
    { name: "seller", label: texts.seller, placeholder: texts.sellerHint },
    { name: "orderNumber", label: "# Pedido", placeholder: "QV-..." },
  ] as const;
  // Clearing puts NO_SALES_FILTERS in place of the whole set, the days included, and leaves the
  // panel open.
  return (
    <fieldset
      aria-label="Filtros"
      className="grid grid-cols-2 items-end gap-3 rounded-card border border-line p-3 lg:grid-cols-5"
    >
      {days.map(({ name, label, modalTitle }) => (
        <LabelledField key={name} label={label}>
          <QuorviDateField
            value={filters[name]}
            onChange={(day) => onFilter({ ...filters, [name]: day })}
            placeholder={label}
            modalTitle={modalTitle}
          />
        </LabelledField>
      ))}
      {fields.map(({ name, label, placeholder }) => (
        <QuorviTextField
          key={name}
          id={`${panelId}-${name}`}
          label={label}
          placeholder={placeholder}
          value={filters[name]}
          onChange={({ target }) => onFilter({ ...filters, [name]: target.value })}
          className={name === "customer" ? "max-lg:col-span-full" : ""}
        />
      ))}
      {activeFilterCount > 0 && (
        <QuorviSecondaryButton onClick={() => onFilter(NO_SALES_FILTERS)} className="col-span-full justify-self-start">
          Limpiar filtros
        </QuorviSecondaryButton>
      )}
    </fieldset>
  );
}
