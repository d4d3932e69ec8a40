import { QuorviBufferedTextarea } from "../../../ui/controls/QuorviBufferedTextarea";
import type { InventoryVerificationRow } from "../countRows";
import type { VerificationResolution } from "../countSession";
import { type CountTexts, formatStock } from "../countTexts";
import { CountThumbnail, describeKind, SignedDifference } from "./CountPieces";
import type { CountViewProps } from "./countView";

type ResolutionCardProps = Omit<CountViewProps, "rows" | "summary"> & { row: InventoryVerificationRow };

/** A difference, and what is to become of it. */
export function ResolutionCard({ row, state, actions, texts, canEditInventory }: ResolutionCardProps) {
  const chosen = state.resolutions.get(row.productId);
  const help = explainResolution(row, texts);
  const note = chosen?.note ?? row.note;
  const choices: { resolution: VerificationResolution; label: string; isPossible: boolean }[] = [
    { resolution: "adjust", label: texts.adjustAction, isPossible: canEditInventory && row.directAdjustmentAllowed },
    { resolution: "keep", label: texts.keepAction, isPossible: true },
    { resolution: "pending", label: "Dejar pendiente", isPossible: true },
  ];
  return (
    <article
      aria-label={row.productName}
      className="@container flex flex-col gap-3 rounded-card border border-line bg-surface p-3"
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
      <div role="radiogroup" aria-label={row.productName} className="grid @lg:grid-cols-3 gap-2">
        {choices.map(({ resolution, label, isPossible }) => (
          // biome-ignore lint/a11y/useSemanticElements: a button is as large as a finger
          <button
            key={resolution}
            type="button"
            role="radio"
            aria-checked={(chosen?.resolution ?? "pending") === resolution}
            disabled={!isPossible}
            onClick={() => actions.resolve(row, { resolution })}
            className="min-h-11 rounded-control border border-line px-3 py-2 font-medium enabled:hover:border-ink disabled:text-muted disabled:opacity-60 aria-checked:border-ink aria-checked:bg-ink aria-checked:text-app"
          >
            {label}
          </button>
        ))}
      </div>
    </article>
  );
}

function explainResolution(row: InventoryVerificationRow, texts: CountTexts): string {
  if (row.productKind === "derived_product") return texts.derivedResolutionHelp;
  if (row.productKind === "component") return texts.componentResolutionHelp;
  return row.directAdjustmentAllowed ? "" : texts.unsupportedResolutionHelp;
}
