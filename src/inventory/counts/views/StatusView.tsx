/*
 * Draws one button for each entry of the status labels, so the labels' keys decide which filters
 * are offered and in which order. Their type is lost in Object.entries, hence the cast: each key
 * has to be a valid StatusFilter.
 */
import type { StatusFilter } from "../countSession";
import { StatsTiles } from "./CountPieces";
import type { CountViewProps } from "./countView";

/** Shows the progress of the count, and leads to the items of each status. */
export function StatusView({ summary, actions, texts }: CountViewProps) {
  return (
    <>
      <StatsTiles counts={summary} texts={texts} />
      <div className="grid gap-2 sm:grid-cols-2">
        {Object.entries(texts.statusLabels).map(([status, label]) => (
          <button
            key={status}
            type="button"
            onClick={() => actions.filterByStatus(status as StatusFilter)}
            className="min-h-16 rounded-card border border-line bg-surface p-4 text-left hover:border-ink"
          >
            <span className="block font-semibold">{label}</span>
            <span className="text-muted text-small">Ver lista filtrada</span>
          </button>
        ))}
      </div>
    </>
  );
}
