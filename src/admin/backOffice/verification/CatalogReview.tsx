/*
 * Shows the state of a client's catalog and lets a reviewer approve, reject or block it, or
 * publish it again. Decisions and republishing pass through one runner, which holds back a second
 * run and closes the dialogs only after a success. Rejecting and blocking first open a dialog that
 * supplies the reason, while approving goes straight to the decision. The status shown comes from
 * the client's record, and the public documents serve to find out whether what buyers see lags
 * behind it.
 */
import { useState } from "react";
import type { DeveloperClientRecord } from "../../../core/rules/accountRecords";
import { type Fields, toFields } from "../../../core/rules/cloudValues";
import { isCatalogBlocked } from "../../../core/rules/storeStatus";
import { toText } from "../../../core/rules/text";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import type { ShowNotification } from "../../../ui/feedback/notification";
import { Tiles } from "../../../ui/Tiles";
import { AccountSection, Marked } from "../AccountSection";
import { findCatalogGap } from "./catalogGap";
import { type Decision, describeOutcome, PHOTOS_FOLLOW, type Reviewer, reviewCatalog } from "./decideVerification";
import { type ClientStorePlace, republishClientCatalog } from "./republishClientCatalog";
import { BlockDialog, DocumentsDialog, RejectDialog } from "./VerificationDialogs";
import { readVerificationDocuments, type VerificationDocuments } from "./verificationDocuments";

interface CatalogReviewProps {
  client: DeveloperClientRecord;
  /**
   * Says which store is meant. The decision, the reading of documents and the republishing all get
   * this same value.
   */
  place: ClientStorePlace;
  /** The public documents of the catalog. Undefined until they were read. */
  catalogs: readonly Fields[] | undefined;
  reviewer: Reviewer;
  showNotification: ShowNotification;
}

/** Shows whether buyers can see a client's catalog, and the documents with which its owner proves their identity. */
export function CatalogReview({ client, place, catalogs, reviewer, showNotification }: CatalogReviewProps) {
  // Null means that the dialog with the documents is closed, so the documents are dropped from the
  // state when it closes.
  const [documents, setDocuments] = useState<VerificationDocuments | null>(null);
  // Kept apart from the documents, so the rejection can be asked for while they are open.
  // Cancelling it clears only this and leaves the documents on screen.
  const [asked, setAsked] = useState<"reject" | "block" | "">("");
  const [isDeciding, setIsDeciding] = useState(false);
  // An empty status counts as not submitted. The review buttons then stay hidden, since they need
  // exactly "pending_review".
  const status = toText(client.catalogVerificationStatus) || "not_submitted";
  const isBlocked = isCatalogBlocked(toFields(client));
  const isWaiting = status === "pending_review";

  /** Runs one decision at a time. After a failure the dialogs stay open, so that it can be repeated. */
  const run = async (work: () => Promise<boolean>) => {
    // The buttons that decide are disabled meanwhile, but the button that publishes again is not,
    // so the check is needed here too.
    if (isDeciding) return;
    setIsDeciding(true);
    // The flag is cleared even when the work rejects. The error then goes on to the caller and the
    // lines below are skipped, so the dialogs stay open in that case as well.
    const isDone = await work().finally(() => setIsDeciding(false));
    if (!isDone) return;
    // A decision can come from the documents or from the dialog above them, so a success closes
    // both.
    setDocuments(null);
    setAsked("");
  };
  // Approving passes no reason and sends an empty one. The other two decisions take theirs from
  // their dialogs.
  const decide = (decision: Decision, reason = "") =>
    run(() => reviewCatalog(place, { decision, reason, reviewer }, showNotification));
  // Reading changes nothing, so it doesn't go through run and leaves the other buttons usable.
  const showDocuments = async () => setDocuments(await readVerificationDocuments(place, showNotification));
  // No gap is looked for during a run, so the notice and its retry button disappear until the work
  // has ended. Afterwards the gap is worked out again from the current client and catalogs.
  const gap = isDeciding ? undefined : findCatalogGap(client, catalogs);
  const republish = () =>
    run(async () => {
      // Errors are caught here because run doesn't handle them. Returning false tells it that the
      // work failed, and the notice comes back if the gap is still there.
      try {
        const { lacksPhotos } = await republishClientCatalog(place);
        // The catalog can be published while photos are still lacking. That counts as a success,
        // with one more sentence in the message.
        showNotification(`Catálogo público actualizado.${lacksPhotos ? ` ${PHOTOS_FOLLOW}` : ""}`);
        return true;
      } catch (error) {
        showNotification(describeOutcome("Los compradores todavía no ven la decisión", error), "error");
        return false;
      }
    });

  return (
    <AccountSection
      title="Catalogo y verificacion"
      text="Catalogo basico, bloqueo, identidad y acciones de revision sin mezclar con la tienda premium."
    >
      <Tiles
        tiles={[
          ["Catalogo", client.catalogEnabled ? "Activo" : "No activo"],
          [
            "Estado",
            <Marked key="status" tone={isBlocked && "text-bad"}>
              {toText(client.catalogStatus) || "ready"}
            </Marked>,
          ],
          [
            "Documentos",
            <Marked key="documents" tone={isWaiting && "text-warn"}>
              {status}
            </Marked>,
          ],
        ]}
      />
      {gap && (
        <div className="flex flex-wrap items-center gap-3 rounded-control bg-warn-ground px-3 py-2 text-warn">
          <p className="min-w-0 flex-1 basis-56">{gap}</p>
          <QuorviSecondaryButton onClick={republish}>Intentar de nuevo</QuorviSecondaryButton>
        </div>
      )}
      <div className="flex flex-wrap gap-2 empty:hidden max-sm:*:grow">
        {isWaiting && (
          <>
            <QuorviSecondaryButton disabled={isDeciding} onClick={showDocuments}>
              Ver documentos
            </QuorviSecondaryButton>
            <QuorviPrimaryButton disabled={isDeciding} onClick={() => decide("approved")}>
              Aprobar catalogo
            </QuorviPrimaryButton>
            <QuorviSecondaryButton disabled={isDeciding} onClick={() => setAsked("reject")}>
              Negar catalogo
            </QuorviSecondaryButton>
          </>
        )}
        {Boolean(client.catalogEnabled) && !isBlocked && (
          <QuorviSecondaryButton disabled={isDeciding} onClick={() => setAsked("block")} className="text-bad!">
            Bloquear y pedir ID
          </QuorviSecondaryButton>
        )}
      </div>
      {documents && (
        <DocumentsDialog
          documents={documents}
          isDeciding={isDeciding}
          onApprove={() => decide("approved")}
          onReject={() => setAsked("reject")}
          onClose={() => setDocuments(null)}
        />
      )}
      {asked === "reject" && (
        <RejectDialog
          isDeciding={isDeciding}
          onReject={(reason) => decide("rejected", reason)}
          onClose={() => setAsked("")}
          showNotification={showNotification}
        />
      )}
      {asked === "block" && (
        <BlockDialog
          isDeciding={isDeciding}
          onBlock={(reason) => decide("blocked", reason)}
          onClose={() => setAsked("")}
        />
      )}
    </AccountSection>
  );
}
