import { ChevronDown } from "lucide-react";
import { useRef } from "react";
import { type SplitPaymentMethod, splitPaymentMethods } from "../../../core/rules/methodNames";
import { OptionsMenu } from "../../../ui/menu/OptionsMenu";
import { placeUnderButton } from "../../../ui/menu/placeUnderButton";
import { useDropdown } from "../../../ui/menu/useDropdown";

interface PaymentMethodFieldProps {
  /** What is paid: names the menu for the "back" gesture. */
  id: string;
  method: SplitPaymentMethod;
  onChange: (method: SplitPaymentMethod) => void;
  /** The name of the account that a transfer goes to. */
  transferAccountName: string;
  disabled?: boolean;
  /** That of a window, if the field stands in one. */
  backLayerPriority?: number;
}

/** How something that is owed is paid. */
export function PaymentMethodField(props: PaymentMethodFieldProps) {
  const { id, method, onChange, transferAccountName, disabled, backLayerPriority } = props;
  const { box, isOpen, toggle, close } = useDropdown({ id, label: "Método de pago", priority: backLayerPriority });
  const button = useRef<HTMLButtonElement>(null);
  const isTransfer = method === "Transferencia";
  const choose = (chosen: SplitPaymentMethod) => {
    button.current?.focus();
    close();
    onChange(chosen);
  };
  return (
    <div ref={box} className="ml-auto min-w-0">
      <button
        ref={button}
        type="button"
        aria-haspopup="menu"
        aria-expanded={isOpen}
        data-quorvi-menu-button="true"
        disabled={disabled}
        onClick={toggle}
        className="flex min-h-11 w-full items-center gap-2 rounded-control border border-line bg-surface px-3 text-left enabled:hover:bg-surface-2 disabled:text-muted"
      >
        <span className={isTransfer ? "sr-only" : "text-muted"}>Pago</span>
        <span className="min-w-0 flex-1">
          <span className="block truncate font-medium">{method}</span>
          {isTransfer && <span className="block truncate text-caption text-muted">{transferAccountName}</span>}
        </span>
        <ChevronDown size={16} aria-hidden className="shrink-0" />
      </button>
      {isOpen && (
        <OptionsMenu
          label="Método de pago"
          options={splitPaymentMethods}
          current={method}
          onSelect={choose}
          place={placeUnderButton}
        />
      )}
    </div>
  );
}
