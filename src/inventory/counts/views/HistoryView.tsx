/*
 * Shows the closed counts as an accordion. The list comes from the shared state, and each record
 * goes with the view's props to an entry, which mounts its details only while it is open. Which
 * entry is open is a single id in that state, so opening one closes the one before. Opening an
 * entry and asking to delete one both go through the actions; nothing is changed here.
 */
import { ChevronDown } from "lucide-react";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { EmptyPlace } from "../../../ui/EmptyPlace";
import { getHistoryOutcome, type InventoryVerificationHistory } from "../countHistory";
import { formatStock } from "../countTexts";
import { describeKind, StatsTiles } from "./CountPieces";
import type { CountViewProps } from "./countView";

/** Lists the closed counts, newest first. */
export function HistoryView(view: CountViewProps) {
  const { state, texts } = view;
  const { histories, areHistoriesLoading } = state;
  // The loading text is only for an empty list: records that are already there stay on screen
  // while more are loading. They appear in the order in which the state holds them.
  if (histories.length === 0)
    return <EmptyPlace text={areHistoriesLoading ? texts.loadingHistory : texts.emptyHistory} />;
  return histories.map((history) => <HistoryEntry key={history.id} history={history} {...view} />);
}

/**
 * One formatter serves all entries, because creating one costs far more than using it. The
 * undefined locale means the runtime's default.
 */
const momentStyle = new Intl.DateTimeFormat(undefined, { dateStyle: "medium", timeStyle: "short" });

interface HistoryEntryProps extends CountViewProps {
  history: InventoryVerificationHistory;
}

function HistoryEntry({ history, ...view }: HistoryEntryProps) {
  const { state, actions, texts } = view;
  // An empty id stands for "nothing open", which is why the button sends "" when its own entry is
  // open.
  const isOpen = state.openHistoryId === history.id;
  // With || an empty completedAt falls back to the start as well, not only a missing one. If the
  // result is still no valid date, the check for NaN below leaves the line blank, because format
  // would throw a RangeError.
  const closedAt = new Date(history.completedAt || history.startedAt);
  const outcome = texts.historyOutcomes[getHistoryOutcome(history)];
  return (
    <article className="rounded-card border border-line bg-surface">
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => actions.openHistory(isOpen ? "" : history.id)}
        className="flex min-h-16 w-full items-center gap-3 p-3 text-left"
      >
        <span className="min-w-0 flex-1">
          <span className="block font-medium">
            {Number.isNaN(closedAt.getTime()) ? "" : momentStyle.format(closedAt)}
          </span>
          <span className="block text-muted text-small">
            {outcome} - {texts.historyCounted(history.countedProducts)}
          </span>
          {history.createdByProfileName && (
            <span className="block text-muted text-small">Por {history.createdByProfileName}</span>
          )}
        </span>
        <ChevronDown size={20} aria-hidden className={`shrink-0 text-muted ${isOpen ? "rotate-180" : ""}`} />
      </button>
      {isOpen && <HistoryDetails history={history} outcome={outcome} {...view} />}
    </article>
  );
}

function HistoryDetails({ history, outcome, actions, texts, isMatrixAdmin }: HistoryEntryProps & { outcome: string }) {
  // Keeps shortages and surpluses alike: of the differences 0, -2 and 3, the last two are listed.
  // If everything matched, the list is left out and only the tiles and totals remain.
  const differences = history.items.filter(({ difference }) => difference !== 0);
  return (
    <div className="flex flex-col gap-3 border-line border-t p-3">
      {/* On a small phone, five labels in one row need the full width. */}
      <div className="-mx-2 sm:mx-0">
        <StatsTiles counts={history} texts={texts} />
      </div>
      <p className="text-muted text-small">
        Estado: {outcome} - {texts.componentHistoryLabel}: {history.componentCount} - {texts.derivedHistoryLabel}:{" "}
        {history.derivedProductCount}
      </p>
      {differences.length > 0 && (
        <ul className="max-h-80 divide-y divide-line overflow-y-auto rounded-card border border-line">
          {differences.map((item) => (
            <li key={item.productId} className="px-3 py-2">
              <p className="font-medium">{item.productNameSnapshot}</p>
              <p className="text-caption text-muted">{describeKind(item, texts)}</p>
              <p className="text-small tabular-nums">
                {texts.registeredValueLabel} {formatStock(item.virtualStock)} - {texts.physicalValueLabel}{" "}
                {formatStock(item.physicalStock)} - Dif. {formatStock(item.difference)}
              </p>
              {item.note && <p className="text-muted text-small">{item.note}</p>}
            </li>
          ))}
        </ul>
      )}
      {isMatrixAdmin && (
        <QuorviSecondaryButton onClick={() => actions.askToDeleteHistory(history.id)} className="text-bad!">
          {texts.deleteHistoryAction}
        </QuorviSecondaryButton>
      )}
    </div>
  );
}
