/*
 * Shows the change and, once opened, takes the amount that was handed over. The typed text lives
 * in the sale store, so it outlasts the closing of the box; only whether the box is open is kept
 * here. Each render works the change out anew from that text and cashDue, and the sign and printed
 * length of the result decide colour and width.
 */
import { ChevronDown } from "lucide-react";
import { useRef, useState } from "react";
import { formatAmountInput, formatMoney, getMoneyDecimals } from "../../core/rules/money";
import { QuorviNumberInput } from "../../ui/controls/QuorviNumberInput";
import { leadToCharge } from "../counterKeys";
import { getCashChange } from "../payment/cashChange";
import { usePosSale, usePosStores } from "../state/PosSaleProvider";
import { useTypedCash } from "./useTypedCash";

/** The number of characters: a longer amount gets a row of its own. */
const LONGEST_BESIDE_PAYMENT = "$ 1.234.567".length;

/** The cash that the customer hands over, and the change. It is small beside the payment until it is opened. */
export function CashReceived({ cashDue }: { cashDue: number }) {
  const { sale } = usePosStores();
  const received = usePosSale(({ cashReceived }) => cashReceived);
  // Closing the box only unmounts the input. The amount stays in the store and is there again when
  // the box is reopened.
  const [isOpen, setIsOpen] = useState(false);
  const box = useRef<HTMLDivElement>(null);
  // Cents may still follow a mark that was just typed.
  const setReceived = (typed: string) =>
    sale.setState({ cashReceived: getMoneyDecimals() > 0 ? typed : formatAmountInput(typed) });
  // The ref is on the outer div, which is there whether the box is open or not, while the input
  // exists only in the open one.
  useTypedCash(box);

  const change = getCashChange(received, cashDue);
  // A typed amount keeps the change in sight after the box is closed. Closed and with nothing
  // typed, it invites to open it instead.
  const isChangeShown = isOpen || received !== "";
  // The limit is 11 characters, so a change that prints with 12 or more takes the whole row even
  // while the box is closed. Signs and separators count, because the printed text is measured.
  const isLong = isChangeShown && formatMoney(change).length > LONGEST_BESIDE_PAYMENT;
  // Exact cash gives a change of 0, which counts as good; only a negative one is shown as bad.
  const tone = change < 0 ? "text-bad" : "text-good";
  // The row is reversed, so the input, though it comes after the button here, stands to its left.
  // Keys reach leadToCharge only once something is typed.
  return (
    <div
      ref={box}
      data-quorvi-escape-clears={received !== ""}
      className={`flex min-h-11 grow flex-row-reverse flex-wrap-reverse rounded-control border border-line ${isOpen || isLong ? "basis-full" : "basis-[6rem]"}`}
    >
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
            isMoney
            autoFocus
            enterKeyHint="done"
            autoComplete="off"
            placeholder="0"
            value={received}
            onChange={({ target }) => setReceived(target.value)}
            onKeyDown={(event) => received && leadToCharge(event)}
            className="w-full bg-transparent text-ink text-input leading-[1.3] tabular-nums outline-none placeholder:text-muted"
          />
        </label>
      )}
    </div>
  );
}
