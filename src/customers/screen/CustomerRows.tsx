/*
 * Lists the found customers as buttons with a name, a document and a phone, or offers a way back
 * to the whole list when the search found nobody. CustomerRows keeps the props that concern the
 * list and spreads the rest onto each row, where a click hands the whole customer to onSelect.
 * Both numbers pass through describeNumber, which the detail panel shares, so a change there shows
 * in both places.
 */
import { memo } from "react";
import { EmptyPlace, showAll } from "../../ui/EmptyPlace";
import { CopyableText } from "../../ui/feedback/CopyableText";
import { LongList } from "../../ui/longList/LongList";
import { formatRegisteredValue, hasRegisteredValue, type ListedCustomer } from "../customerList";
import type { CustomersShell } from "./customersShell";
import type { CustomerWords } from "./customerWords";

interface CustomerRowsProps extends Pick<CustomersShell, "restaurantMode" | "showNotification"> {
  customers: readonly ListedCustomer[];
  words: CustomerWords;
  query: string;
  selectedId: string;
  onSelect: (customer: ListedCustomer) => void;
  onShowAll: () => void;
}

/** Memoised, so that typing a letter above it doesn't redraw the list. */
export const CustomerRows = memo(function CustomerRows({
  customers,
  words,
  query,
  onShowAll,
  ...row
}: CustomerRowsProps) {
  // Tested before the list is built, so an empty result gets a text and an action instead of an
  // empty list.
  if (customers.length === 0) {
    return <EmptyPlace text={`No hay ${words.many} con esa búsqueda.`} action={showAll(onShowAll)} />;
  }
  return (
    <LongList listId="customers" items={customers} readKey={({ id }) => id} search={query} className="flex-1">
      {(customer) => <CustomerRow customer={customer} {...row} />}
    </LongList>
  );
});

/**
 * Leaves out what CustomerRows uses itself; what remains has to match the props that it spreads
 * onto a row.
 */
interface CustomerRowProps extends Omit<CustomerRowsProps, "customers" | "words" | "query" | "onShowAll"> {
  customer: ListedCustomer;
}

function CustomerRow({ customer, restaurantMode, selectedId, onSelect, showNotification }: CustomerRowProps) {
  // Shown and copied text can differ: a phone that is missing reads "Sin registrar" in a shop, but
  // the value to copy is empty.
  const describe = (label: string, value: unknown) => {
    const { shown, copied } = describeNumber(value, restaurantMode);
    return (
      <CopyableText value={copied} label={label} showNotification={showNotification}>
        {shown}
      </CopyableText>
    );
  };
  return (
    <button
      type="button"
      aria-current={customer.id === selectedId}
      onClick={() => onSelect(customer)}
      className="block w-full border-line border-b px-3 py-2.5 text-left sm:px-4 hover:bg-surface-2 aria-current:bg-surface-2"
    >
      <CopyableText
        value={customer.name}
        label="Nombre"
        showNotification={showNotification}
        className="block truncate font-medium"
      >
        {customer.name || "Sin nombre"}
      </CopyableText>
      <span className="block truncate text-muted text-small tabular-nums">
        CC: {describe("Documento", customer.document)} <span aria-hidden>|</span> Tel:{" "}
        {describe("Teléfono", customer.phone)}
      </span>
    </button>
  );
}

/** Shops show missing numbers as "0". Restaurants leave them out, since most diners have none. */
export function describeNumber(value: unknown, restaurantMode: boolean): { shown: string; copied: string } {
  // The fallback applies to null and undefined, so a numeric 0 becomes "0" and isn't lost.
  const text = String(value ?? "").trim();
  if (restaurantMode) return { shown: formatRegisteredValue(value), copied: hasRegisteredValue(value) ? text : "" };
  // "0" is a non-empty string and therefore stays as it is, shown and copied. A value of spaces is
  // trimmed to nothing and reads "Sin registrar".
  return { shown: text || "Sin registrar", copied: text };
}
