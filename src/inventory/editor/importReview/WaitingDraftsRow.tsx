import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import type { ImportReview } from "./importDraft";

/** Leads back to imported products that nobody has reviewed yet, for example after a sale or a reload. */
export function WaitingDraftsRow({ pendingText, start }: ImportReview) {
  if (!pendingText) return null;
  return (
    <div className="flex items-center gap-3 border-line border-b bg-warn-ground px-4 py-2 text-warn">
      <p className="min-w-0 flex-1">{pendingText}</p>
      <QuorviSecondaryButton onClick={() => start()}>Revisar</QuorviSecondaryButton>
    </div>
  );
}
