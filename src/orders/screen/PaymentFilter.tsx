import { ChevronDown } from "lucide-react";
import { FIELD_STYLE } from "../../ui/controls/fieldStyle";
import { nameWithValues } from "../../ui/controls/nameWithValues";
import { MenuChoices } from "../../ui/menu/MenuChoices";
import { useDropdown } from "../../ui/menu/useDropdown";

interface PaymentFilterProps {
  payments: readonly string[];
  /** The chosen method; empty for all. */
  chosen: string;
  onChoose: (payment: string) => void;
}

export function PaymentFilter({ payments, chosen, onChoose }: PaymentFilterProps) {
  const { box, isOpen, toggle, close } = useDropdown({ id: "orders:payment-filter", label: "Medio de pago" });
  return (
    <div ref={box} data-orders-payment-filter="true" className="relative min-w-0">
      <button
        type="button"
        aria-label={nameWithValues("Filtrar por medio de pago", chosen)}
        aria-haspopup="menu"
        aria-expanded={isOpen}
        onClick={toggle}
        className={`flex items-center gap-2 text-left ${FIELD_STYLE}`}
      >
        <span className={`min-w-0 flex-1 truncate ${chosen ? "" : "text-muted"}`}>{chosen || "Medio de pago"}</span>
        <ChevronDown size={16} aria-hidden className="shrink-0 text-muted" />
      </button>
      {isOpen && (
        <div
          role="menu"
          aria-label="Medio de pago"
          className="absolute top-full right-0 z-50 mt-1 max-h-80 w-56 overflow-y-auto rounded-card border border-line bg-surface p-1 shadow-lg"
        >
          <MenuChoices
            options={["", ...payments].map((payment) => ({ value: payment, label: payment || "Todos" }))}
            value={chosen}
            onChoose={onChoose}
            onClose={close}
          />
        </div>
      )}
    </div>
  );
}
