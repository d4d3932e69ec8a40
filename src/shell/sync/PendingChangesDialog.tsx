import { CircleAlert, CircleCheck, Clock3 } from "lucide-react";
import { dismissOutdatedEdit, OUTDATED_EDIT } from "../../inventory/sync/outdatedEdit";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { ModalActions } from "../../ui/modal/ModalActions";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { ScreenLoading } from "../../ui/ScreenLoading";
import { explainWaiting, getOutboxOperationTitle } from "./pendingChanges";
import { usePendingChanges } from "./usePendingChanges";

interface PendingChangesDialogProps {
  storeId: string;
  isOnline: boolean;
  onRetry: () => Promise<void>;
  onClose: () => void;
}

/** What this device has and the cloud doesn't, and why. */
export function PendingChangesDialog({ storeId, isOnline, onRetry, onClose }: PendingChangesDialogProps) {
  const changes = usePendingChanges(storeId);
  const isEmpty = changes !== null && changes !== "unreadable" && changes.total === 0;
  return (
    <QuorviModal isOpen onClose={onClose} title="Sincronizacion local">
      <div className="flex flex-col gap-4">
        {!isOnline && (
          <p role="status" className="rounded-control bg-warn-ground px-3 py-2 text-warn">
            Sin conexion. Tus datos siguen guardados en este dispositivo.
          </p>
        )}
        <ChangeList changes={changes} isOnline={isOnline} />
        <ModalActions>
          <QuorviSecondaryButton onClick={onClose}>Cerrar</QuorviSecondaryButton>
          <QuorviPrimaryButton onClick={onRetry} disabled={!isOnline || isEmpty}>
            Reintentar
          </QuorviPrimaryButton>
        </ModalActions>
      </div>
    </QuorviModal>
  );
}

interface ChangeListProps {
  changes: ReturnType<typeof usePendingChanges>;
  isOnline: boolean;
}

function ChangeList({ changes, isOnline }: ChangeListProps) {
  if (!changes) return <ScreenLoading label="Cargando pendientes…" />;
  if (changes === "unreadable") {
    return <p role="alert">No se pudo cargar el centro de sincronizacion local.</p>;
  }
  const { operations, total } = changes;
  if (total === 0) {
    return (
      <p className="flex flex-col items-center gap-3 py-8 text-center text-muted">
        <CircleCheck size={32} aria-hidden className="text-good" />
        Todo está sincronizado.
      </p>
    );
  }
  const hiddenCount = total - operations.length;
  return (
    <>
      <ul aria-label="Pendientes" className="flex flex-col divide-y divide-line">
        {operations.map((operation) => (
          <ChangeRow key={operation.clientMutationId} operation={operation} isOnline={isOnline} />
        ))}
      </ul>
      {hiddenCount > 0 && <p className="text-center text-muted text-small">y {hiddenCount} más</p>}
    </>
  );
}

function ChangeRow({ operation, isOnline }: { operation: OutboxOperation; isOnline: boolean }) {
  const isRefused = operation.status === "conflict";
  const Icon = isRefused ? CircleAlert : Clock3;
  return (
    <li className="flex gap-3 py-3">
      <Icon size={18} aria-hidden className={`mt-0.5 shrink-0 ${isRefused ? "text-bad" : "text-muted"}`} />
      <div className="min-w-0 flex-1">
        <div className="flex flex-wrap items-baseline justify-between gap-x-3">
          <p className="break-words font-semibold">{getOutboxOperationTitle(operation)}</p>
          <time dateTime={operation.createdAtLocal} className="text-muted text-small tabular-nums">
            {formatMoment(operation.createdAtLocal)}
          </time>
        </div>
        {explainWaiting(operation, isOnline).map((reason) => (
          <p key={reason} className={`break-words text-small ${isRefused ? "text-ink" : "text-muted"}`}>
            {reason}
          </p>
        ))}
        {operation.lastError === OUTDATED_EDIT && (
          <QuorviSecondaryButton className="mt-2" onClick={() => dismissOutdatedEdit(operation.clientMutationId)}>
            Entendido
          </QuorviSecondaryButton>
        )}
      </div>
    </li>
  );
}

function formatMoment(time: string): string {
  return new Date(time).toLocaleString("es-CO", { day: "2-digit", month: "short", hour: "2-digit", minute: "2-digit" });
}
