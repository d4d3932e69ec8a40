/*
 * Puts the totals, one decision card for each differing row and the button that closes the count
 * on one screen. The totals come ready-made in the summary, while the cards are picked from the
 * rows by their status.
 */
import { QuorviPrimaryButton } from "../../../ui/controls/QuorviButtons";
import { EmptyPlace } from "../../../ui/EmptyPlace";
import { CardList } from "../../../ui/longList/CardList";
import { SignedDifference, StatsTiles } from "./CountPieces";
import type { CountViewProps } from "./countView";
import { ResolutionCard } from "./ResolutionCard";

/** Shows the differences before a count is closed, to decide about each. */
export function SummaryView({ rows, summary, ...view }: CountViewProps) {
  const { state, actions, texts } = view;
  // Pending and matching rows need no decision, so they get no card.
  const differences = rows.filter(({ status }) => status === "discrepancy");
  // The button needs at least one counted product. Differences that are still undecided don't
  // disable it.
  return (
    <>
      <StatsTiles counts={summary} texts={texts} />
      <p className="tabular-nums">
        Diferencia total neta: <SignedDifference difference={summary.netDifference} />
        <span className="block text-muted text-small">
          Faltantes: {summary.shortageCount} - Sobrantes: {summary.surplusCount}
        </span>
      </p>
      {differences.length === 0 && <EmptyPlace text={texts.allMatches} />}
      <CardList items={differences} readKey={({ productId }) => productId}>
        {(row) => <ResolutionCard row={row} {...view} />}
      </CardList>
      <QuorviPrimaryButton
        onClick={actions.close}
        loading={state.isClosing}
        disabled={summary.countedProducts === 0}
        className="min-h-12"
      >
        {state.isClosing ? texts.finishingAction : texts.finishAction}
      </QuorviPrimaryButton>
    </>
  );
}
