/*
 * Lets somebody decide about one counted row that differs: adjust, keep or leave pending, with a
 * note. The decision is not held here but in the state's resolutions, by product id. Note and
 * choice are sent separately as partial changes, and the card shows whatever the state then holds.
 */
import { QuorviBufferedTextarea } from "../../../ui/controls/QuorviBufferedTextarea";
import { QuorviSegmentedControl } from "../../../ui/controls/QuorviSegmentedControl";
import type { InventoryVerificationRow } from "../countRows";
import type { VerificationResolution } from "../countSession";
import { type CountTexts, formatStock } from "../countTexts";
import { CountThumbnail, describeKind, SignedDifference } from "./CountPieces";
import type { CountViewProps } from "./countView";

type ResolutionCardProps = Omit<CountViewProps, "rows" | "summary"> & { row: InventoryVerificationRow };

/** Shows a difference, and asks what to do about it. */
export function ResolutionCard({ row, state, actions, texts, canEditInventory }: ResolutionCardProps) {
  // Undefined until something was decided or noted for this product. The control then shows
  // "pending", and the note comes from the row.
  const chosen = state.resolutions.get(row.productId);
  const help = explainResolution(row, texts);
  // The ?? matters: a note that was cleared is "" and stays empty, whereas || would bring the
  // row's old note back.
  const note = chosen?.note ?? row.note;
  // Adjusting needs both the user's right to edit the inventory and a row that allows it directly.
  // The other two choices are open to everybody who sees the card.
  const choices: { value: VerificationResolution; label: string; disabled?: boolean }[] = [
    { value: "adjust", label: texts.adjustAction, disabled: !canEditInventory || !row.directAdjustmentAllowed },
    { value: "keep", label: texts.keepAction },
    { value: "pending", label: "Dejar pendiente" },
  ];
  return (
    <article
      aria-label={row.productName}
      className="flex flex-col gap-3 rounded-card border border-line bg-surface p-3"
    >
      <div className="flex items-center gap-3">
        <CountThumbnail row={row} />
        <div className="min-w-0">
          <h3 className="font-medium">{row.productName}</h3>
          <p className="text-caption text-muted">{describeKind(row, texts)}</p>
          <p className="text-small tabular-nums">
            {texts.registeredValueLabel} {formatStock(row.virtualStock)} - {texts.physicalValueLabel}{" "}
            {formatStock(Number(row.physicalStock))} - Diferencia <SignedDifference difference={row.difference} />
          </p>
        </div>
      </div>
      {help && <p className="text-muted text-small">{help}</p>}
      <QuorviBufferedTextarea
        aria-label={texts.resolutionPlaceholder}
        rows={2}
        placeholder={texts.resolutionPlaceholder}
        value={note}
        onChange={({ target }) => target.value !== note && actions.resolve(row, { note: target.value })}
      />
      <QuorviSegmentedControl
        aria-label={row.productName}
        value={chosen?.resolution ?? "pending"}
        onChange={(resolution) => actions.resolve(row, { resolution })}
        options={choices}
      />
    </article>
  );
}

/**
 * The kind is checked first, so derived products and components get their own text even if the row
 * allows a direct adjustment. An empty result means that no help is shown.
 */
function explainResolution(row: InventoryVerificationRow, texts: CountTexts): string {
  if (row.productKind === "derived_product") return texts.derivedResolutionHelp;
  if (row.productKind === "component") return texts.componentResolutionHelp;
  return row.directAdjustmentAllowed ? "" : texts.unsupportedResolutionHelp;
}
