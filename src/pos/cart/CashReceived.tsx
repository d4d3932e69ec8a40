import { ChevronDown } from "lucide-react";
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { formatAmountInput, formatMoney, matchShownAmount, parseMoneyInput } from "../../core/rules/money";
import { digitsOnly } from "../../core/rules/text";
import { QuorviNumberInput } from "../../ui/controls/QuorviNumberInput";
import { isDialogOpen } from "../../ui/modal/openDialogs";
import { useUndoScan } from "../../ui/scanner/useUndoScan";
import { usePosSale, usePosStores } from "../state/PosSaleProvider";

/** In characters: a longer amount gets a row of its own. */
const LONGEST_BESIDE_PAYMENT = "$ 1.234.567".length;

/** What the customer hands over, and what they get back. Small beside the payment until it is opened. */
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

  const change = received ? matchShownAmount(parseMoneyInput(received), cashDue) - cashDue : 0;
  const isChangeShown = isOpen || received !== "";
  const isLong = isChangeShown && formatMoney(change).length > LONGEST_BESIDE_PAYMENT;
  const tone = change < 0 ? "text-bad" : "text-good";
  return (
    <div
      className={`flex min-h-11 grow flex-row-reverse flex-wrap-reverse rounded-control border border-line ${isOpen || isLong ? "basis-full" : "basis-[6rem]"}`}
    >
      {/* Ahead of the field: the next key after the amount leads on to the charge. */}
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
        className={`flex items-center gap-2 rounded-control px-3 py-0.5 text-left hover:bg-surface-2 ${isOpen ? "min-w-1/2 grow" : "@container min-w-0 flex-1"}`}
      >
        <span className="min-w-0 flex-1 tabular-nums @3xs:flex @3xs:items-center">
          <span className="block text-caption text-muted leading-[1.17] @3xs:flex-1 @3xs:text-body">
            <span className={isChangeShown ? "sr-only @3xs:not-sr-only" : ""}>Recibido / </span>
            <span className={isChangeShown ? "capitalize @3xs:normal-case" : ""}>devuelta</span>
          </span>
          {isChangeShown ? (
            <output
              className={`block whitespace-nowrap font-semibold ${isOpen && !isLong ? "text-title leading-[1.2]" : ""} ${tone}`}
            >
              {formatMoney(change)}
            </output>
          ) : (
            <span className="sr-only font-semibold text-muted @3xs:not-sr-only">Abrir</span>
          )}
        </span>
        <ChevronDown
          size={16}
          aria-hidden
          className={`shrink-0 transition-transform ${isOpen ? "rotate-180" : "@max-3xs:hidden"}`}
        />
      </button>
      {isOpen && (
        <label className="flex min-w-[7rem] grow-999 basis-0 flex-col justify-center rounded-control border-line border-r px-3 text-caption text-muted leading-[1.17] focus-within:outline-2 focus-within:outline-ink focus-within:-outline-offset-1">
          Recibido
          <QuorviNumberInput
            ref={field}
            enterKeyHint="done"
            autoComplete="off"
            placeholder="0"
            value={received}
            onChange={({ target }) => setReceived(target.value)}
            className="w-full bg-transparent text-ink text-input leading-[1.3] tabular-nums outline-none placeholder:text-muted"
          />
        </label>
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
  // A code reader types digits too.
  useUndoScan(
    () => sale.getState().cashReceived,
    (cashReceived) => sale.setState({ cashReceived }),
    isCash,
  );

  const type = useEffectEvent((event: KeyboardEvent) => {
    const next = getTypedCash(sale.getState().cashReceived, event.key);
    if (next === undefined || event.ctrlKey || event.metaKey || event.altKey || isTypedElsewhere(event)) return;
    if (event.key !== "Escape") event.preventDefault();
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
function getTypedCash(received: string, key: string): string | undefined {
  const digits = digitsOnly(received);
  if (/^\d$/.test(key)) return formatAmountInput(digits + key);
  if (key === "Backspace") return formatAmountInput(digits.slice(0, -1));
  return key === "Escape" ? "" : undefined;
}

/** In a field or a dialog, or for something that opened over the cart and took the key. */
function isTypedElsewhere({ target, defaultPrevented }: KeyboardEvent): boolean {
  const isInField = target instanceof Element && target.closest("input, textarea, [contenteditable]") !== null;
  return defaultPrevented || isDialogOpen() || isInField;
}
