import { ChevronDown } from "lucide-react";
import { useRef } from "react";
import { OptionsMenu } from "../../../ui/menu/OptionsMenu";
import { placeUnderButton } from "../../../ui/menu/placeUnderButton";
import { useDropdown } from "../../../ui/menu/useDropdown";
import type { CreditPaymentMethod } from "../layawayPayments";
import type { CreditRecord } from "../paymentActions";
import type { Payments } from "./usePayments";

const METHODS: readonly CreditPaymentMethod[] = ["Efectivo", "Transferencia"];

/** How the next payment is made. Each one begins as cash. */
export function PaymentMethodField({ layaway, payments }: { layaway: CreditRecord; payments: Payments }) {
  const { box, isOpen, toggle, close } = useDropdown({
    id: `fiados:payment-method:${layaway.id}`,
    label: "Método de pago",
  });
  const button = useRef<HTMLButtonElement>(null);
  const { paymentMethod } = payments.getForm(layaway);
  const isTransfer = paymentMethod === "Transferencia";
  const choose = (method: CreditPaymentMethod) => {
    button.current?.focus();
    close();
    payments.changeForm(layaway, { paymentMethod: method });
  };
  return (
    <div ref={box} className="ml-auto min-w-0">
      <button
        ref={button}
        type="button"
        aria-haspopup="menu"
        aria-expanded={isOpen}
        data-quorvi-menu-button="true"
        disabled={payments.isBusy(layaway)}
        onClick={toggle}
        className="flex min-h-11 w-full items-center gap-2 rounded-control border border-line bg-surface px-3 text-left enabled:hover:bg-surface-2 disabled:text-muted"
      >
        <span className={isTransfer ? "sr-only" : "text-muted"}>Pago</span>
        <span className="min-w-0 flex-1">
          <span className="block truncate font-medium">{paymentMethod}</span>
          {isTransfer && <span className="block truncate text-caption text-muted">{payments.transferAccountName}</span>}
        </span>
        <ChevronDown size={16} aria-hidden className="shrink-0" />
      </button>
      {isOpen && (
        <OptionsMenu
          label="Método de pago"
          options={METHODS}
          current={paymentMethod}
          onSelect={choose}
          place={placeUnderButton}
        />
      )}
    </div>
  );
}
