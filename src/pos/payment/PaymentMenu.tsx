import { Check } from "lucide-react";
import { FloatingMenu } from "../../ui/menu/FloatingMenu";
import { placePaymentMenu } from "../layout/cartMenuPlacement";

interface PaymentMenuProps {
  methods: readonly string[];
  current: string;
  onSelect: (method: string) => void;
}

export function PaymentMenu({ methods, current, onSelect }: PaymentMenuProps) {
  return (
    <FloatingMenu aria-label="Método de pago" place={placePaymentMenu}>
      {methods.map((method) => (
        <button
          key={method}
          type="button"
          role="menuitemradio"
          aria-checked={method === current}
          onClick={() => onSelect(method)}
          className={`flex min-h-11 w-full items-center justify-between gap-3 rounded-control px-3 text-left ${method === current ? "bg-chosen font-semibold text-on-chosen" : "hover:bg-surface-2"}`}
        >
          {method}
          {method === current && <Check size={18} aria-hidden />}
        </button>
      ))}
    </FloatingMenu>
  );
}
