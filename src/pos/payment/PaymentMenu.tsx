import { Check } from "lucide-react";
import { type RefObject, useLayoutEffect, useState } from "react";
import { placePaymentMenu } from "./paymentMenuPlacement";

interface PaymentMenuProps {
  /** It floats above this one, also when the keyboard of a phone moves the page. */
  button: RefObject<HTMLElement | null>;
  methods: readonly string[];
  current: string;
  onSelect: (method: string) => void;
}

export function PaymentMenu({ button, methods, current, onSelect }: PaymentMenuProps) {
  const [place, setPlace] = useState<ReturnType<typeof placePaymentMenu>>();
  useLayoutEffect(() => {
    const measure = () => {
      const { innerWidth: windowWidth, innerHeight: windowHeight } = window;
      const rect = button.current?.getBoundingClientRect();
      if (rect) setPlace(placePaymentMenu({ windowWidth, windowHeight, button: rect }));
    };
    measure();
    window.addEventListener("resize", measure);
    return () => window.removeEventListener("resize", measure);
  }, [button]);
  return (
    <div
      role="menu"
      aria-label="Método de pago"
      style={place}
      className="fixed z-230 overflow-y-auto overscroll-contain rounded-card border border-line bg-surface p-1 shadow-lg"
    >
      {methods.map((method) => (
        <button
          key={method}
          type="button"
          role="menuitemradio"
          aria-checked={method === current}
          onClick={() => onSelect(method)}
          className={`flex min-h-11 w-full items-center justify-between gap-3 rounded-control px-3 text-left ${method === current ? "bg-ink font-semibold text-app" : "hover:bg-surface-2"}`}
        >
          {method}
          {method === current && <Check size={18} aria-hidden />}
        </button>
      ))}
    </div>
  );
}
