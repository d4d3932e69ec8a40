import { UserRound, X } from "lucide-react";
import { type PointerEvent, useDeferredValue, useMemo, useRef, useState } from "react";
import { formatRegisteredValue, isGeneralCustomer } from "../../../customers/customerList";
import type { CustomerRecord } from "../../../customers/customerRecord";
import { FIELD_STYLE } from "../../../ui/controls/fieldStyle";
import { COMBO_ROW_STYLE, type ComboBox, useComboBox } from "../../../ui/controls/useComboBox";
import { useOutsidePress } from "../../../ui/gestures/useOutsidePress";
import { giveFocusBack } from "../../../ui/modal/useKeysInside";
import { useUndoScan } from "../../../ui/scanner/useUndoScan";
import { letGo } from "../../counterKeys";
import { usePosSale, usePosShell, usePosStores } from "../../state/PosSaleProvider";
import { findCustomers } from "./customerSearch";

interface CustomerPickerProps {
  /** The field's text while nobody is named. */
  placeholder: string;
  /** A text that tells customers of the same name apart. */
  describe?: (customer: CustomerRecord) => string;
}

/** Finds the customer of the sale by name, phone, document, e-mail or city. */
export function CustomerPicker({ placeholder, describe = describeCustomer }: CustomerPickerProps) {
  const { sale } = usePosStores();
  const selected = usePosSale(({ selectedCustomer }) => selectedCustomer);
  const typed = usePosSale(({ customerSearch }) => customerSearch);
  const [isOpen, setIsOpen] = useState(false);
  const box = useRef<HTMLDivElement>(null);
  const field = useRef<HTMLInputElement>(null);
  const close = () => setIsOpen(false);
  useOutsidePress(box, isOpen, close);
  const combo = useComboBox({
    isListed: isOpen && !selected,
    isOpenQuestion: typed.trim() !== "",
    onOpen: () => setIsOpen(!selected),
  });
  // Otherwise a sale would go to a customer whose name matches an article's code.
  useUndoScan(
    () => ({ customerSearch: typed, selectedCustomer: selected }),
    (before) => {
      sale.setState(before);
      close();
    },
  );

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
    giveFocusBack(field.current);
    letGo();
    close();
  };
  return (
    <div ref={box} data-quorvi-preserve-keyboard="true" className="relative min-w-0 flex-1">
      <UserRound size={18} strokeWidth={1.8} aria-hidden className="absolute top-3 left-3 text-muted" />
      <input
        ref={field}
        {...combo.field}
        aria-label="Cliente"
        autoComplete="off"
        value={named?.name ?? typed}
        placeholder={named ? "Buscar cliente..." : placeholder}
        onPointerDown={focusWithoutScrolling}
        onFocus={({ currentTarget }) => {
          keepPlaces(currentTarget);
          setIsOpen(!selected);
        }}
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
      {isOpen && !selected && <CustomerList combo={combo} query={typed} describe={describe} onChoose={choose} />}
    </div>
  );
}

/**
 * Focuses the field without the scrolling by which a phone's browser would move the cart away, although the field is
 * visible.
 */
function focusWithoutScrolling(press: PointerEvent<HTMLInputElement>): void {
  const field = press.currentTarget;
  if (press.pointerType === "mouse" || field === document.activeElement) return;
  press.preventDefault();
  field.focus({ preventScroll: true });
}

/** When its keyboard has come. */
const SETTLED_MS = 120;

/** However the field got the focus, page and cart stay where they are while a phone makes room for its keyboard. */
function keepPlaces(field: HTMLElement): void {
  if (!matchMedia("(pointer: coarse)").matches) return;
  const scrolled = [document.scrollingElement, field.closest('[data-quorvi-pos-cart-panel="true"]')];
  const places = scrolled.map((element) => ({ element, top: element?.scrollTop ?? 0 }));
  const putBack = () => {
    for (const { element, top } of places) if (element) element.scrollTop = top;
  };
  requestAnimationFrame(putBack);
  setTimeout(putBack, SETTLED_MS);
}

interface CustomerListProps {
  combo: ComboBox;
  query: string;
  describe: (customer: CustomerRecord) => string;
  onChoose: (customer: CustomerRecord) => void;
}

function CustomerList({ combo, query, describe, onChoose }: CustomerListProps) {
  const customers = usePosShell(({ data }) => data.activeCustomers);
  const settled = useDeferredValue(query);
  const wanted = combo.isAwaited ? query : settled;
  const found = useMemo(() => findCustomers(customers, wanted), [customers, wanted]);
  return (
    <div
      id={combo.listId}
      role="listbox"
      aria-label="Clientes"
      // Above the notice that asks for a customer.
      className="absolute top-full left-0 z-[calc(var(--quorvi-layer-banner)+1)] mt-1 max-h-[clamp(7rem,calc(var(--quorvi-visual-viewport-height,100dvh)-12rem),18rem)] w-80 min-w-full overflow-y-auto overscroll-contain rounded-card border border-line bg-surface p-1 shadow-lg"
    >
      {found.map((customer) => (
        <button
          key={customer.id}
          type="button"
          {...combo.getRow(customer.id)}
          onClick={() => onChoose(customer)}
          className={`block ${COMBO_ROW_STYLE}`}
        >
          <span className="block font-medium">{customer.name}</span>
          <span className="block text-muted text-small">{describe(customer)}</span>
        </button>
      ))}
      {!found.length && <p className="px-3 py-4 text-center text-muted">No encontrado.</p>}
    </div>
  );
}

function describeCustomer({ document, phone }: CustomerRecord): string {
  return `CC: ${formatRegisteredValue(document)} - Tel: ${formatRegisteredValue(phone)}`;
}
