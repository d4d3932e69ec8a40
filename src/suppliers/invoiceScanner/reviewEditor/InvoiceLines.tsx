/*
 * Shows a card for each line, or a placeholder when there are none, and a button that adds a line
 * by hand. It subscribes to `lines` alone, so edits of the head or the totals don't redraw it.
 * Cards are keyed by line id, so after a removal the others keep their own state, such as an open
 * section.
 */
import { Plus } from "lucide-react";
import { useStore } from "zustand";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { EmptyPlace } from "../../../ui/EmptyPlace";
import { invoiceReaderLimits } from "../../invoiceReader/limits";
import { addManualLine, type EditedPartProps } from "./editedDraft";
import { InvoiceLineCard } from "./InvoiceLineCard";

export function InvoiceLines(props: EditedPartProps) {
  const { store, texts, disabled } = props;
  const lines = useStore(store, (draft) => draft.lines);
  // addManualLine doesn't check the limit itself, so disabling the button is what stops additions
  // here.
  const isFull = lines.length >= invoiceReaderLimits.maxLines;
  return (
    <section className="@container flex flex-col gap-3">
      <div data-quorvi-invoice-product-cards="true" className="flex flex-col gap-3 empty:hidden">
        {lines.map((line, lineIndex) => (
          <InvoiceLineCard key={line.id} line={line} lineIndex={lineIndex} {...props} />
        ))}
      </div>
      {lines.length === 0 && <EmptyPlace text={texts.emptyItems} />}
      <QuorviSecondaryButton icon={Plus} disabled={disabled || isFull} onClick={() => addManualLine(store)}>
        {texts.addItem}
      </QuorviSecondaryButton>
      {isFull && <p className="text-muted text-small">{texts.lineLimit}</p>}
    </section>
  );
}
