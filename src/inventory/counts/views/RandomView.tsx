/*
 * Shows a single open card and moves on when the button asks the actions for another item. When no
 * row is left to show, it offers the way to the summary instead.
 */
import { CircleCheck } from "lucide-react";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { CountCard } from "./CountCard";
import type { CountViewProps } from "./countView";

/** Shows one item after the other in random order, for a quick check between counts. */
export function RandomView({ rows, state, actions, texts }: CountViewProps) {
  // The picked item stays on screen whatever its status, so it doesn't vanish once it is counted.
  // Without a matching pick, the first pending row steps in.
  const row =
    rows.find(({ productId }) => productId === state.randomItemId) ?? rows.find(({ status }) => status === "pending");
  if (!row) {
    return (
      <div className="flex flex-col items-center gap-4 py-10">
        <CircleCheck size={40} strokeWidth={1.6} aria-hidden className="text-good" />
        <p>{texts.noPendingItems}</p>
        <QuorviSecondaryButton onClick={() => actions.openView("summary")}>Ver resumen</QuorviSecondaryButton>
      </div>
    );
  }
  // The key gives each item a freshly mounted card, so nothing held inside the card carries over
  // to the next one.
  return (
    <>
      <h2 className="font-semibold text-input">{texts.randomTitle}</h2>
      <CountCard key={row.productId} row={row} isOpen state={state} actions={actions} texts={texts} />
      <QuorviSecondaryButton onClick={actions.pickNextRandom} className="min-h-12">
        Continuar
      </QuorviSecondaryButton>
    </>
  );
}
