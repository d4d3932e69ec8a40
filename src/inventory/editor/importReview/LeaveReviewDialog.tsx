import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import type { LeavingReview } from "./importDraft";
import { getImportReviewTexts } from "./importReviewTexts";

/** Asks what to do with the other imported products, when somebody closes the form of one. */
export function LeaveReviewDialog({
  restaurantMode,
  waitingCount,
  ...answers
}: LeavingReview & { restaurantMode: boolean }) {
  const texts = getImportReviewTexts(restaurantMode);
  return (
    <QuorviModal
      isOpen
      title={texts.leaveTitle}
      maxWidth="sm:max-w-md"
      backLayerId="inventory:catalog-import:cancel-product"
      backLayerLabel={texts.backLayer}
      backLayerPriority={930}
      bodyClassName="flex flex-col gap-2"
      onClose={answers.stay}
    >
      <p className="mb-2 text-muted">{texts.left(waitingCount)}</p>
      <QuorviPrimaryButton onClick={answers.stay}>Seguir revisando</QuorviPrimaryButton>
      <QuorviSecondaryButton onClick={answers.skipCurrentImportDraft}>{texts.skip}</QuorviSecondaryButton>
      <QuorviSecondaryButton onClick={answers.postpone}>Dejar para después</QuorviSecondaryButton>
      <QuorviPrimaryButton onClick={answers.cancelImportReview} className="bg-bad">
        Cancelar toda la importacion
      </QuorviPrimaryButton>
    </QuorviModal>
  );
}
