import { CircleAlert, CircleCheck, Clock3 } from "lucide-react";
import type { ReactNode } from "react";
import { dismissOutdatedEdit, OUTDATED_EDIT } from "../../inventory/sync/outdatedEdit";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { isHalfKnownSale, sendMissingPart } from "../../pos/sync/halfKnownSales";
import { isOvertakenOrder } from "../../pos/sync/overtakenOrders";
import { isShortSale, letShortSalePass } from "../../pos/sync/shortSales";
import { dismissStockNote, type StockNote } from "../../pos/sync/stockNotes";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { ModalActions } from "../../ui/modal/ModalActions";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { ScreenLoading } from "../../ui/ScreenLoading";
import { dropRows, showDeviceRows } from "../state/collections";
import { getOutboxOperationTitle } from "./changeTitles";
import { requestOutboxSync } from "./outboxSync";
import { explainStockNote, explainWaiting } from "./pendingChanges";
import { showOvertakenOrder } from "./refusedChanges";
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
  const { operations, total, stockNotes } = changes;
  if (total === 0 && stockNotes.length === 0) {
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
        {stockNotes.map((note) => (
          <StockNoteRow key={note.operation.clientMutationId} note={note} />
        ))}
        {operations.map((operation) => (
          <WaitingRow key={operation.clientMutationId} operation={operation} isOnline={isOnline} />
        ))}
      </ul>
      {hiddenCount > 0 && <p className="text-center text-muted text-small">y {hiddenCount} más</p>}
    </>
  );
}

function StockNoteRow({ note }: { note: StockNote }) {
  return (
    <ChangeRow operation={note.operation} tone="warn" reasons={explainStockNote(note)}>
      <RowButton onClick={() => dismissStockNote(note)}>Entendido</RowButton>
    </ChangeRow>
  );
}

function WaitingRow({ operation, isOnline }: { operation: OutboxOperation; isOnline: boolean }) {
  const tone = operation.status === "conflict" ? "bad" : "muted";
  return (
    <ChangeRow operation={operation} tone={tone} reasons={explainWaiting(operation, isOnline)}>
      {operation.lastError === OUTDATED_EDIT && (
        <RowButton onClick={() => dismissOutdatedEdit(operation.clientMutationId)}>Entendido</RowButton>
      )}
      {isOnline && isOvertakenOrder(operation) && (
        <RowButton onClick={() => showOvertakenOrder(operation)}>Entendido</RowButton>
      )}
      {isShortSale(operation) && (
        <RowButton onClick={() => letShortSalePass(operation).then(requestOutboxSync)}>
          Registrar con el stock que hay
        </RowButton>
      )}
      {isHalfKnownSale(operation) && (
        <RowButton onClick={() => completeSale(operation)}>Registrar lo que falta</RowButton>
      )}
    </ChangeRow>
  );
}

async function completeSale(operation: OutboxOperation): Promise<void> {
  for (const { collection, previousId, record } of await sendMissingPart(operation)) {
    dropRows(collection, operation.storeId, [previousId]);
    showDeviceRows(collection, [record]);
  }
  requestOutboxSync();
}

const ICON_TONES = { bad: "text-bad", warn: "text-warn", muted: "text-muted" };

interface ChangeRowProps {
  operation: OutboxOperation;
  /** Muted for what needs nobody. */
  tone: keyof typeof ICON_TONES;
  reasons: readonly string[];
  children: ReactNode;
}

function ChangeRow({ operation, tone, reasons, children }: ChangeRowProps) {
  const Icon = tone === "muted" ? Clock3 : CircleAlert;
  return (
    <li className="flex gap-3 py-3">
      <Icon size={18} aria-hidden className={`mt-0.5 shrink-0 ${ICON_TONES[tone]}`} />
      <div className="min-w-0 flex-1">
        <div className="flex flex-wrap items-baseline justify-between gap-x-3">
          <p className="font-semibold">{getOutboxOperationTitle(operation)}</p>
          <time dateTime={operation.createdAtLocal} className="text-muted text-small tabular-nums">
            {formatMoment(operation.createdAtLocal)}
          </time>
        </div>
        {reasons.map((reason) => (
          <p key={reason} className={`text-small ${tone === "muted" ? "text-muted" : "text-ink"}`}>
            {reason}
          </p>
        ))}
        {children}
      </div>
    </li>
  );
}

function RowButton(props: { onClick: () => Promise<void>; children: string }) {
  return <QuorviSecondaryButton className="mt-2" {...props} />;
}

function formatMoment(time: string): string {
  return new Date(time).toLocaleString("es-CO", { day: "2-digit", month: "short", hour: "2-digit", minute: "2-digit" });
}
