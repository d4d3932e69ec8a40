import { type RefObject, useEffect, useRef } from "react";
import { formatAmountInput } from "../../core/rules/money";
import { digitsOnly } from "../../core/rules/text";
import { getCentsStyle, typeCents } from "../../ui/controls/centsFormatting";
import { useUndoScan } from "../../ui/scanner/useUndoScan";
import { leadToCharge, useFreeKeys } from "../counterKeys";
import { usePosSale, usePosStores } from "../state/PosSaleProvider";

/** Lets people at a keyboard type the received cash without looking for its field. */
export function useTypedCash(box: RefObject<HTMLElement | null>): void {
  const { sale } = usePosStores();
  const isCash = usePosSale(
    ({ paymentMethod, quickCustomerOpen }) => paymentMethod === "Efectivo" && !quickCustomerOpen,
  );
  // A code reader types digits too. When it began during the last sale, that one's cash is over.
  useUndoScan(
    () => sale.getState(),
    ({ cart, cashReceived }) => sale.setState((now) => ({ cashReceived: now.cart === cart ? cashReceived : "" })),
    isCash,
  );
  useFreeKeys(box, (event) => {
    const { cashReceived, isProcessing } = sale.getState();
    if (isProcessing) return;
    const next = isCash ? getTypedCash(cashReceived, event.key) : undefined;
    if (next !== undefined) {
      if (event.key !== "Escape") event.preventDefault();
      sale.setState({ cashReceived: next });
    } else if (cashReceived && document.activeElement === document.body) leadToCharge(event);
  });
}

/**
 * Keeps cash that is typed while a sale is being stored: it belongs to the next customer, whose first article has been
 * scanned by then. If the sale fails, or nothing was scanned, it is dropped.
 */
export function useEarlyCash(element: RefObject<HTMLElement | null>): void {
  const { sale } = usePosStores();
  const early = useRef("");
  useUndoScan(
    () => early.current,
    (before) => {
      early.current = before;
    },
  );
  useFreeKeys(element, (event) => {
    if (sale.getState().isProcessing) early.current = getTypedCash(early.current, event.key) ?? early.current;
  });
  useEffect(
    () =>
      sale.subscribe((state, before) => {
        if (!before.isProcessing || state.isProcessing) return;
        // The waiting article comes into the cart first.
        queueMicrotask(() => {
          const { cart } = sale.getState();
          if (early.current && cart.length && cart !== before.cart) sale.setState({ cashReceived: early.current });
          early.current = "";
        });
      }),
    [sale],
  );
}

/** The amount after one more key; undefined for keys that don't belong to it. */
function getTypedCash(received: string, key: string): string | undefined {
  if (key === "Escape") return "";
  const cents = getCentsStyle({ isMoney: true });
  if (cents) return typeCents(received, key, cents);
  const digits = digitsOnly(received);
  if (/^\d$/.test(key)) return formatAmountInput(digits + key);
  return key === "Backspace" ? formatAmountInput(digits.slice(0, -1)) : undefined;
}
