/*
 * Lists in a modal what one profile hasn't sent yet and lets a person discard the changes that
 * canDiscardOutboxOperation allows. It takes two presses: the first puts the row's id into
 * `confirmingId`, which swaps that row's buttons for a question, and the second waits for
 * `onDiscard`. There is one id, one busy flag and one error for the whole review, so only a single
 * row is asked about at a time. A discarded row disappears once the parent passes `items` without
 * it or with it as synced.
 */
import { type ReactNode, useState } from "react";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { canDiscardOutboxOperation } from "../discardOperation";
import type { OutboxOperation } from "../outboxTypes";
import { formatSyncCenterDate } from "./formatSyncCenterDate";
import { getItemOperation, type SyncCenterItem } from "./syncCenterItems";

interface QrPendingSyncReviewProps {
  isOpen: boolean;
  onClose: () => void;
  items: readonly SyncCenterItem[];
  storeId: string;
  /** The profile that this device was let in with. */
  profileId: string;
  loading: boolean;
  /**
   * True means that the change was given up. False and a rejection end alike: the error appears
   * and the question stays, ready for another try.
   */
  onDiscard: (clientMutationId: string) => Promise<boolean>;
  /** What else can be done about a change: only the business knows. */
  renderRemedies?: (operation: OutboxOperation) => ReactNode;
  /** Stands before the list. */
  children?: ReactNode;
}

const NOT_DISCARDED = "No se pudo descartar: el registro pudo cambiar o empezar a sincronizarse. Vuelve a revisar.";

/** For a device that was let in with one profile: what it couldn't send, and a way to give it up. */
export default function QrPendingSyncReview(props: QrPendingSyncReviewProps) {
  const { isOpen, onClose, items, storeId, profileId, loading, onDiscard, renderRemedies, children } = props;
  // Holds an item's id, not a clientMutationId. Asking about another row overwrites it, which
  // closes the first question.
  const [confirmingId, setConfirmingId] = useState("");
  const [isDiscarding, setIsDiscarding] = useState(false);
  const [error, setError] = useState("");

  // The state outlives a closing if the parent keeps this mounted, so the question and the error
  // are cleared first; otherwise they would be there at the next opening.
  const close = () => {
    setConfirmingId("");
    setError("");
    onClose();
  };
  const discard = async (clientMutationId: string) => {
    setIsDiscarding(true);
    setError("");
    // The catch turns a rejection into false, so the lines below still run and the form doesn't
    // stay disabled. The busy flag falls last, after the outcome has been set.
    const isDiscarded = await onDiscard(clientMutationId).catch(() => false);
    if (isDiscarded) setConfirmingId("");
    else setError(NOT_DISCARDED);
    setIsDiscarding(false);
  };
  const rows = items.flatMap((item) => {
    const operation = getItemOperation(item);
    // Rows without an operation are left out, since discarding needs its clientMutationId. An
    // operation that names no profile counts as this device's own: for the profile "caja", one
    // marked "caja" or not marked at all is shown, and one marked "other" isn't.
    const isShown = operation && item.status !== "synced" && (operation.profileId || profileId) === profileId;
    return isShown ? [{ item, operation }] : [];
  });

  // During a discard the modal gets no onClose and the fieldset disables all buttons within it,
  // those from renderRemedies and "Cerrar" included. A person can thus neither leave before the
  // outcome is known nor start something else on the same change.
  return (
    <QuorviModal
      isOpen={isOpen}
      onClose={isDiscarding ? undefined : close}
      title="Pendientes de este dispositivo"
      backLayerId="sync:qr-pending-review"
      backLayerPriority={11_050}
      zIndex="z-11050"
    >
      <fieldset disabled={isDiscarding} className="flex min-w-0 flex-col gap-4">
        <p>
          Puedes descartar un fallo antiguo que ya no necesitas enviar. Las ventas, el inventario y los movimientos
          guardados no se borran.
        </p>
        {children}
        {loading && <p role="status">Cargando pendientes...</p>}
        {!loading && rows.length === 0 && <p role="status">No hay pendientes en este perfil.</p>}
        {rows.map(({ item, operation }) => (
          <PendingChange
            key={item.id}
            item={item}
            canDiscard={canDiscardOutboxOperation(operation, { storeId, profileId })}
            isConfirming={item.id === confirmingId}
            onAsk={() => setConfirmingId(item.id)}
            onKeep={() => setConfirmingId("")}
            onDiscard={() => discard(operation.clientMutationId)}
          >
            {renderRemedies?.(operation)}
          </PendingChange>
        ))}
        {error && (
          <p role="alert" className="rounded-control bg-bad-ground px-3 py-2 text-bad">
            {error}
          </p>
        )}
        <QuorviSecondaryButton className="w-full" onClick={close}>
          Cerrar
        </QuorviSecondaryButton>
      </fieldset>
    </QuorviModal>
  );
}

interface PendingChangeProps {
  item: SyncCenterItem;
  /**
   * Asked for twice, by the button that opens the question and by the question itself, so the
   * final press is on offer only while this holds.
   */
  canDiscard: boolean;
  isConfirming: boolean;
  onAsk: () => void;
  onKeep: () => void;
  onDiscard: () => Promise<void>;
  /**
   * The remedies, if there are any. They are drawn beside the discard button and give way while
   * the question is open.
   */
  children: ReactNode;
}

/**
 * Keeps no state of its own: whether it asks or offers buttons follows from `isConfirming`. The
 * human message is left out when it equals the status label, so the same sentence isn't read
 * twice. With neither remedies nor a discard to offer, `empty:hidden` takes the empty row of
 * buttons and its gap away.
 */
function PendingChange({ item, canDiscard, isConfirming, children, ...actions }: PendingChangeProps) {
  return (
    <section aria-label={item.title} className="flex flex-col gap-2 rounded-card border border-line p-3">
      <div>
        <p className="wrap-anywhere font-semibold">{item.title}</p>
        <p className="text-muted text-small">
          {item.moduleLabel} · {formatSyncCenterDate(item.createdAt)}
        </p>
        <p className="text-small">{item.statusLabel}</p>
        {item.humanMessage !== item.statusLabel && <p className="text-muted text-small">{item.humanMessage}</p>}
      </div>
      {!isConfirming && (
        <div className="flex flex-wrap gap-2 empty:hidden">
          {children}
          {canDiscard && (
            <QuorviSecondaryButton onClick={actions.onAsk}>Descartar pendiente antiguo</QuorviSecondaryButton>
          )}
        </div>
      )}
      {canDiscard && isConfirming && (
        <>
          <p className="font-medium">
            Este cambio no se enviará a la nube ni se volverá a intentar. ¿Descartar este pendiente?
          </p>
          <div className="flex flex-wrap gap-2">
            <QuorviSecondaryButton onClick={actions.onKeep}>Conservar</QuorviSecondaryButton>
            <QuorviPrimaryButton className="bg-bad" onClick={actions.onDiscard}>
              Descartar este pendiente
            </QuorviPrimaryButton>
          </div>
        </>
      )}
    </section>
  );
}
