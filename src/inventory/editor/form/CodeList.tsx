/*
 * Shows the codes of a product or variant as a list in which the units of each code can be changed
 * and a code can be removed. It holds no codes itself: the entries are derived from the props on
 * each render, and edits go back to the parent through callbacks. The only state kept here is
 * whether a long list is unfolded.
 */
import { ChevronDown, Trash2 } from "lucide-react";
import { type ReactNode, useState } from "react";
import { getProductBarcodeEntries } from "../../../core/rules/productCodes";
import type { ProductCodeEntry } from "../../../goods/model/productRecord";
import { UnitStepper } from "../../../ui/controls/UnitStepper";
import { describeCodedUnits } from "./stockSource";

interface CodeListProps {
  title: string;
  /** The text before the sum of the units, such as "Stock" or a longer phrase. */
  totalLabel: string;
  barcodes: readonly ProductCodeEntry[];
  /** The units without a code, which are added to the sum. */
  uncodedUnits: number;
  /**
   * Gets the new count for the code, not the difference from the old one. The row shows the change
   * only once the parent passes new barcodes.
   */
  onQuantity: (code: string, quantity: number) => void;
  onRemove: (code: string) => void;
  /**
   * Appears beneath the rows, and so only while there is at least one code.
   */
  children?: ReactNode;
}

/**
 * A list of two codes has no toggle. With five, two are shown and the toggle reveals the other
 * three.
 */
const SHOWN_AT_FIRST = 2;

/**
 * Lists the codes of a product or variant, with the number of units that carry each. Shows nothing if there are none.
 */
export function CodeList(props: CodeListProps) {
  const { title, totalLabel, barcodes, uncodedUnits, onQuantity, onRemove, children } = props;
  // Must stay above the early return, because React needs the same hooks in the same order on each
  // render. The choice also survives a moment in which the list is empty.
  const [isExpanded, setIsExpanded] = useState(false);
  // Everything below works on these entries rather than on the raw prop. Their code is the React
  // key of the row, so it has to be unique in the list.
  const entries = getProductBarcodeEntries({ barcodes });
  if (!entries.length) return null;
  const toggleTitle = isExpanded ? "Contraer códigos" : "Ver códigos";
  return (
    <section aria-label={title} className="rounded-card border border-line p-3">
      <div className="flex items-center gap-3">
        <div className="min-w-0 flex-1">
          <p className="font-medium">{title}</p>
          <p className="text-muted text-small tabular-nums">
            {totalLabel} {describeCodedUnits(entries, uncodedUnits)}
          </p>
        </div>
        {entries.length > SHOWN_AT_FIRST && (
          <button
            type="button"
            title={toggleTitle}
            aria-label={toggleTitle}
            aria-expanded={isExpanded}
            onClick={() => setIsExpanded(!isExpanded)}
            className="grid size-11 place-items-center rounded-control text-muted hover:text-ink"
          >
            <ChevronDown size={20} aria-hidden className={`transition-transform ${isExpanded ? "rotate-180" : ""}`} />
          </button>
        )}
      </div>
      <ul className="mt-1 divide-y divide-line">
        {entries.slice(0, isExpanded ? undefined : SHOWN_AT_FIRST).map(({ code, quantity }) => (
          <li key={code} className="flex items-center gap-2 py-2">
            <span className="min-w-0 flex-1 break-all font-mono">{code}</span>
            <div className="w-34 shrink-0">
              <UnitStepper name={code} value={String(quantity)} onChange={(typed) => onQuantity(code, Number(typed))} />
            </div>
            <button
              type="button"
              title="Quitar"
              aria-label={`Quitar ${code}`}
              onClick={() => onRemove(code)}
              className="-mr-2 grid size-11 shrink-0 place-items-center rounded-control text-muted hover:text-bad"
            >
              <Trash2 size={18} aria-hidden />
            </button>
          </li>
        ))}
      </ul>
      {children}
    </section>
  );
}
