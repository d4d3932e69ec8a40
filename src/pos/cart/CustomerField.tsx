import { UserPlus, UserRound, X } from "lucide-react";
import { type PointerEvent, useDeferredValue, useMemo, useRef, useState } from "react";
import { isGeneralCustomer } from "../../customers/customerList";
import type { CustomerRecord } from "../../customers/customerRecord";
import { FIELD_STYLE } from "../../ui/controls/fieldStyle";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { useOutsidePress } from "../../ui/gestures/useOutsidePress";
import { usePosSale, usePosShell, usePosStores } from "../state/PosSaleProvider";
import { findCustomers } from "./customerSearch";

/** Whom the sale is made to; "General" when nobody says. */
export function CustomerField() {
  const { sale } = usePosStores();
  const selected = usePosSale(({ selectedCustomer }) => selectedCustomer);
  const typed = usePosSale(({ customerSearch }) => customerSearch);
  const [isOpen, setIsOpen] = useState(false);
  const box = useRef<HTMLDivElement>(null);
  const field = useRef<HTMLInputElement>(null);
  const close = () => setIsOpen(false);
  useOutsidePress(box, isOpen, close);

  const named = selected && !isGeneralCustomer(selected) ? selected : null;
  const type = (customerSearch: string) => {
    sale.setState({ customerSearch, selectedCustomer: null });
    setIsOpen(true);
  };
  const clear = () => {
    sale.setState({ customerSearch: "", selectedCustomer: null });
    close();
    field.current?.blur();
  };
  const choose = (selectedCustomer: CustomerRecord) => {
    sale.setState({ selectedCustomer, customerSearch: "" });
    close();
  };
  return (
    <div className="flex gap-2">
      <div ref={box} data-quorvi-preserve-keyboard="true" className="relative min-w-0 flex-1">
        <UserRound size={18} strokeWidth={1.8} aria-hidden className="absolute top-3 left-3 text-muted" />
        <input
          ref={field}
          role="combobox"
          aria-label="Cliente"
          aria-expanded={isOpen && !selected}
          aria-controls="pos-customers"
          autoComplete="off"
          value={named?.name ?? typed}
          placeholder={named ? "Buscar cliente..." : "General"}
          onPointerDown={focusWithoutScrolling}
          onFocus={() => setIsOpen(true)}
          onChange={({ target }) => type(target.value)}
          className={`px-10 ${FIELD_STYLE}`}
        />
        {(selected || typed || isOpen) && (
          <button
            type="button"
            aria-label="Cerrar busqueda de cliente"
            onClick={clear}
            className="absolute top-0 right-0 grid size-11 place-items-center text-muted hover:text-ink"
          >
            <X size={17} aria-hidden />
          </button>
        )}
        {isOpen && !selected && <CustomerList query={typed} onChoose={choose} />}
      </div>
      <QuorviSecondaryButton
        icon={UserPlus}
        aria-label="Nuevo cliente"
        onClick={() => sale.setState({ quickCustomerOpen: true })}
        className="shrink-0 px-3"
      >
        <span className="max-sm:hidden">Nuevo</span>
      </QuorviSecondaryButton>
    </div>
  );
}

/** On a phone the browser would scroll the cart away to show a field that is in sight already. */
function focusWithoutScrolling(press: PointerEvent<HTMLInputElement>): void {
  const field = press.currentTarget;
  if (press.pointerType === "mouse" || field === document.activeElement) return;
  press.preventDefault();
  field.focus({ preventScroll: true });
}

interface CustomerListProps {
  query: string;
  onChoose: (customer: CustomerRecord) => void;
}

function CustomerList({ query, onChoose }: CustomerListProps) {
  const customers = usePosShell(({ data }) => data.activeCustomers);
  const wanted = useDeferredValue(query);
  const found = useMemo(() => findCustomers(customers, wanted), [customers, wanted]);
  return (
    <div
      id="pos-customers"
      role="listbox"
      aria-label="Clientes"
      className="absolute inset-x-0 top-full z-20 mt-1 max-h-72 overflow-y-auto overscroll-contain rounded-card border border-line bg-surface p-1 shadow-lg"
    >
      {found.map((customer) => (
        <button
          key={customer.id}
          type="button"
          role="option"
          aria-selected={false}
          onClick={() => onChoose(customer)}
          className="block min-h-11 w-full rounded-control px-3 py-1.5 text-left hover:bg-surface-2 focus:bg-surface-2"
        >
          <span className="block truncate font-medium">{customer.name}</span>
          <span className="block truncate text-muted text-small">
            CC: {customer.document} - Tel: {customer.phone}
          </span>
        </button>
      ))}
      {!found.length && <p className="px-3 py-4 text-center text-muted">No encontrado.</p>}
    </div>
  );
}
