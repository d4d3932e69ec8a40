import { ChevronDown } from "lucide-react";
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { formatAmountInput, formatMoney, parseMoneyInput } from "../../core/rules/money";
import { digitsOnly } from "../../core/rules/text";
import { FIELD_STYLE } from "../../ui/controls/fieldStyle";
import { LONGEST_PAUSE_MS, useKeyboardWedgeScanner } from "../../ui/scanner/useKeyboardWedgeScanner";
import { usePosSale, usePosStores } from "../state/PosSaleProvider";

/** What the customer hands over, and what they get back. */
export function CashReceived({ cashDue }: { cashDue: number }) {
  const { sale } = usePosStores();
  const received = usePosSale(({ cashReceived }) => cashReceived);
  const [isOpen, setIsOpen] = useState(false);
  const field = useRef<HTMLInputElement>(null);
  const setReceived = (typed: string) => sale.setState({ cashReceived: formatAmountInput(typed) });
  useTypedCash();
  useEffect(() => {
    if (isOpen) field.current?.focus();
  }, [isOpen]);

  const change = received ? parseMoneyInput(received) - cashDue : 0;
  const tone = change < 0 ? "text-bad" : "text-good";
  return (
    <div className="rounded-control border border-line">
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
        className="flex min-h-11 w-full items-center gap-2 px-3 text-left"
      >
        <span className="min-w-0 flex-1 truncate text-muted">Recibido / devuelta</span>
        <span className={`font-semibold tabular-nums ${received ? tone : "text-muted"}`}>
          {received ? formatMoney(change) : "Abrir"}
        </span>
        <ChevronDown size={16} aria-hidden className={`transition-transform ${isOpen ? "rotate-180" : ""}`} />
      </button>
      {isOpen && (
        <div className="grid grid-cols-2 items-end gap-3 px-3 pb-3">
          <label className="flex flex-col gap-1 text-muted text-small">
            Recibido
            <input
              ref={field}
              inputMode="numeric"
              autoComplete="off"
              placeholder="0"
              value={received}
              onChange={({ target }) => setReceived(target.value)}
              className={`tabular-nums ${FIELD_STYLE}`}
            />
          </label>
          <p className="text-muted text-small">
            Devuelta
            <output className={`flex min-h-11 items-center font-semibold text-title tabular-nums ${tone}`}>
              {formatMoney(change)}
            </output>
          </p>
        </div>
      )}
    </div>
  );
}

/** At a counter with a keyboard the amount is typed without looking for the field. */
function useTypedCash(): void {
  const { sale } = usePosStores();
  const isCash = usePosSale(
    ({ paymentMethod, isProductSearchOpen, quickCustomerOpen }) =>
      paymentMethod === "Efectivo" && !isProductSearchOpen && !quickCustomerOpen,
  );
  /** A code reader types digits too. When they turn out to be a code, the amount is again what it was before. */
  const lastPause = useRef({ typedAt: 0, received: "" });
  useKeyboardWedgeScanner(() => sale.setState({ cashReceived: lastPause.current.received }), isCash);

  const type = useEffectEvent((event: KeyboardEvent) => {
    const { cashReceived } = sale.getState();
    const next = getTypedCash(cashReceived, event.key);
    if (next === undefined || event.ctrlKey || event.metaKey || event.altKey || isTypedElsewhere(event)) return;
    if (event.key !== "Escape") event.preventDefault();
    const now = performance.now();
    const isBurst = now - lastPause.current.typedAt <= LONGEST_PAUSE_MS;
    lastPause.current = { typedAt: now, received: isBurst ? lastPause.current.received : cashReceived };
    sale.setState({ cashReceived: next });
  });
  useEffect(() => {
    if (!isCash) return;
    const listen = (event: KeyboardEvent) => type(event);
    window.addEventListener("keydown", listen);
    return () => window.removeEventListener("keydown", listen);
  }, [isCash]);
}

/** The amount after one more key; undefined for keys that don't belong to it. */
export function getTypedCash(received: string, key: string): string | undefined {
  const digits = digitsOnly(received);
  if (/^\d$/.test(key)) return formatAmountInput(digits + key);
  if (key === "Backspace") return formatAmountInput(digits.slice(0, -1));
  return key === "Escape" ? "" : undefined;
}

function isTypedElsewhere({ target }: KeyboardEvent): boolean {
  const isOpenDialog = document.querySelector("[data-quorvi-modal-backdrop]") !== null;
  return isOpenDialog || (target instanceof Element && target.closest("input, textarea, [contenteditable]") !== null);
}
