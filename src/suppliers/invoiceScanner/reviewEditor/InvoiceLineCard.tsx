/*
 * Draws the card of one invoice line and writes its edits to the store of the draft. The line is
 * checked again at each render, so the faults follow the typing: one about the description appears
 * at that field, the others in a list below the main fields. Inputs get their ids from
 * getLineFieldId, which is how a finding outside the card can move the focus into it.
 */
import { Trash2 } from "lucide-react";
import { memo, type ReactNode, useState } from "react";
import { QuorviTextField } from "../../../ui/controls/QuorviFields";
import { applyRestaurantWording } from "../scannerTexts";
import { checkInvoiceLine } from "../validateInvoiceDraft";
import { ConfidenceBadge } from "./ConfidenceBadge";
import { changeLine, type EditedInvoiceLine, type EditedPartProps, removeLine } from "./editedDraft";
import { findLineField, getLineFieldId, type LineField } from "./faultyFields";
import { InvoiceAmountField } from "./InvoiceAmountField";

interface InvoiceLineCardProps extends EditedPartProps {
  /**
   * memo compares this by reference. changeLine copies only the line with the matching id, so the
   * other cards receive the same object as before and are skipped.
   */
  line: EditedInvoiceLine;
  /**
   * The position, counted from 0. Removing a line shifts those after it, so it serves for
   * numbering and checking, while edits and ids go by `line.id`.
   */
  lineIndex: number;
}

/** Edits one line. There can be a hundred, so each is redrawn only when its own values change. */
export const InvoiceLineCard = memo(function InvoiceLineCard(props: InvoiceLineCardProps) {
  const { line, lineIndex, store, texts, restaurantMode, disabled } = props;
  const lineNumber = lineIndex + 1;
  // A code without an entry in the table of fields gives an undefined `field`. Its message still
  // shows, because the list below leaves out only "description".
  const faults = checkInvoiceLine(line, lineIndex).map((issue) => ({
    field: findLineField(issue),
    message: applyRestaurantWording(issue.message, restaurantMode),
  }));
  const faultyFields = faults.map(({ field }) => field);
  // The amounts all refer to this one list through aria-describedby. It is drawn even without
  // faults, when CSS hides it, so the reference has a target.
  const faultsId = getLineFieldId(line.id, "faults");
  const change = (fields: Partial<EditedInvoiceLine>) => changeLine(store, line.id, fields);

  // The number tells the same field of different cards apart for a screen reader: with lineIndex
  // 2, "Cantidad" is announced as "Cantidad 3". A field with wording of its own sets aria-label
  // after the spread, which overrides this one.
  const describe = (name: LineField, label: string) => ({
    id: getLineFieldId(line.id, name),
    label,
    "aria-label": `${label} ${lineNumber}`,
    disabled,
  });
  const describeCode = (name: "sku" | "barcode", label: string) => ({
    ...describe(name, label),
    autoComplete: "off",
    spellCheck: false,
    value: line[name],
    // The text is stored as typed, without a conversion to a number, so a code keeps its leading
    // zeros.
    onChange: ({ target }: { target: { value: string } }) => change({ [name]: target.value }),
  });
  const describeAmount = (name: "quantity" | "unitPrice" | "lineTotal" | "discount" | "tax", label: string) => ({
    ...describe(name, label),
    "aria-invalid": faultyFields.includes(name),
    "aria-describedby": faultsId,
    value: line[name],
    // An emptied amount is stored as null and not as 0, so the field can stay empty while somebody
    // types a new value.
    onChange: (amount: number | null) => change({ [name]: amount }),
  });

  // With content-visibility the browser skips layout and painting for cards outside the view.
  // Until a card has been drawn, 24rem stands in for its height, which keeps the scrollbar roughly
  // right.
  return (
    <article className="flex flex-col gap-4 rounded-card border border-line p-3 [contain-intrinsic-block-size:auto_24rem] [content-visibility:auto]">
      <header className="flex items-center gap-2">
        <h3 className="min-w-0 flex-1 font-semibold">
          {texts.itemHeader} {lineNumber}
        </h3>
        <ConfidenceBadge label="Lectura" confidence={line.confidence} />
        <button
          type="button"
          disabled={disabled}
          aria-label={`Eliminar línea ${lineNumber}`}
          title={applyRestaurantWording("Eliminar producto", restaurantMode)}
          onClick={() => removeLine(store, line.id)}
          className="-m-2 ml-0 grid size-11 shrink-0 place-items-center rounded-control text-muted enabled:hover:text-bad disabled:opacity-50"
        >
          <Trash2 size={18} aria-hidden />
        </button>
      </header>
      <div className="grid grid-cols-2 gap-x-3 gap-y-4 @2xl:grid-cols-4 @4xl:grid-cols-[3fr_1.5fr_1.5fr_1fr_1.5fr_1.5fr]">
        <QuorviTextField
          {...describe("description", texts.itemHeader)}
          aria-label={texts.itemAria(lineNumber)}
          // A line that somebody has just added takes the focus.
          autoFocus={line.source === "manual"}
          error={faults.find(({ field }) => field === "description")?.message}
          className="col-span-2 @4xl:col-span-1"
          value={line.description}
          onChange={({ target }) => change({ description: target.value })}
        />
        <QuorviTextField
          {...describeCode("sku", texts.internalCodeHeader)}
          aria-label={texts.internalCodeAria(lineNumber)}
        />
        <QuorviTextField {...describeCode("barcode", "Código o lote")} />
        <InvoiceAmountField {...describeAmount("quantity", "Cantidad")} isCount />
        <InvoiceAmountField {...describeAmount("unitPrice", "Costo unitario")} isMoney />
        <div className="col-span-2 @4xl:col-span-1">
          <InvoiceAmountField {...describeAmount("lineTotal", "Total línea")} isMoney />
        </div>
      </div>
      {/* The faults of the amounts, whose fields are too narrow for sentences. */}
      <ul id={faultsId} className="text-bad text-small empty:hidden">
        {faults.map(({ field, message }) => field !== "description" && <li key={message}>{message}</li>)}
      </ul>
      <RareAmounts isFaulty={faultyFields.includes("discount") || faultyFields.includes("tax")}>
        <InvoiceAmountField {...describeAmount("discount", "Descuento")} isMoney />
        <InvoiceAmountField {...describeAmount("tax", "Impuesto")} isMoney />
      </RareAmounts>
    </article>
  );
});

interface RareAmountsProps {
  /**
   * True when one of these amounts has a fault. The section then opens by itself, and stays open until the fault is
   * corrected.
   */
  isFaulty: boolean;
  children: ReactNode;
}

function RareAmounts({ isFaulty, children }: RareAmountsProps) {
  // The toggle event also comes when a fault opens the section, which makes this true as well. So
  // the section doesn't fold up under somebody's hands at the moment the fault is corrected.
  const [isOpen, setIsOpen] = useState(false);
  return (
    <details
      open={isOpen || isFaulty}
      onToggle={({ currentTarget }) => setIsOpen(currentTarget.open)}
      className="rounded-control bg-surface-2 px-3 py-2"
    >
      <summary className="min-h-9 cursor-pointer content-center font-medium">Descuento e impuestos</summary>
      <div className="grid grid-cols-2 gap-3 pb-1">{children}</div>
    </details>
  );
}
