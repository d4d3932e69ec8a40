/*
 * Draws the review step: an offer of a cloud reading, the latest message about that reading, and
 * the editor of the draft. What it shows comes from the scanner's store and the shell, and its
 * buttons call steps that write to that store, so results come back as new state. An edit in the
 * form only reports that it happened; the corrected draft itself arrives with onConfirm.
 */
import { CloudUpload } from "lucide-react";
import { useStore } from "zustand";
import { isServiceConnected } from "../../../core/settings/connectedServices";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { confirmInvoiceReview } from "../application/applicationSteps";
import { shouldOfferCloudOcr } from "../cloudReading";
import { InvoiceDraftReviewEditor } from "../InvoiceDraftReviewEditor";
import { applyRestaurantWording } from "../scannerTexts";
import type { ScannerPartProps } from "../useInvoiceScanner";
import { cancelInvoiceReview, improveWithCloudOcr, noteReviewEdit } from "./reviewInvoice";

/** Shows what was read, for a person to correct. */
export function ReviewStage(part: ScannerPartProps) {
  const { scanner, shell, texts } = part;
  const draft = useStore(scanner.store, (state) => state.draft);
  const cloudMessage = useStore(scanner.store, (state) => state.cloudMessage);
  // A cloud reading can put another draft in the store, which would start the form afresh, so
  // typing is held off meanwhile.
  const isWaiting = useStore(scanner.store, ({ busy }) => busy === "finalize" || busy === "cloud-ocr");
  // The return comes after the hooks, because React needs the same hooks in every render.
  if (!draft) return null;
  return (
    <>
      <CloudOffer {...part} />
      {cloudMessage && (
        <p role="status" className="rounded-control bg-surface-2 px-3 py-2">
          {applyRestaurantWording(cloudMessage, shell.restaurantMode)}
        </p>
      )}
      <InvoiceDraftReviewEditor
        draft={draft}
        onChange={() => noteReviewEdit(scanner)}
        onCancel={() => cancelInvoiceReview(scanner)}
        onConfirm={(reviewed) => confirmInvoiceReview(scanner, reviewed)}
        confirmLabel={shell.isOnline ? texts.reviewConfirmLabel : "Conectate para continuar"}
        disabled={isWaiting}
        confirmDisabled={!shell.isOnline}
        restaurantMode={shell.restaurantMode}
      />
    </>
  );
}

/** Offers to let the cloud read a photo that this device read poorly. */
function CloudOffer({ scanner, shell, texts }: ScannerPartProps) {
  const busy = useStore(scanner.store, (state) => state.busy);
  // improveWithCloudOcr sets `cloud` at its end, so the offer stays and shows its progress while
  // the reading runs. Afterwards "completed", "failed" or "local-edited" hides it.
  const isOffered = useStore(
    scanner.store,
    ({ cloud, draft }) => cloud === "idle" && draft !== null && shouldOfferCloudOcr(draft),
  );
  if (!isOffered || !isServiceConnected("photoReader")) return null;
  return (
    <section className="flex flex-wrap items-center gap-3 rounded-card border border-line p-3">
      <div className="min-w-0 grow basis-64">
        <h2 className="font-semibold">La lectura local tiene confianza baja</h2>
        <p className="text-muted text-small">{texts.cloudSafety}</p>
      </div>
      <QuorviSecondaryButton
        icon={CloudUpload}
        loading={busy === "cloud-ocr"}
        disabled={!shell.isOnline || busy !== ""}
        onClick={() => improveWithCloudOcr(scanner)}
        className="grow sm:grow-0"
      >
        Mejorar con Cloud Vision
      </QuorviSecondaryButton>
    </section>
  );
}
