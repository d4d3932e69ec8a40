/*
 * Lists what still waits to reach the cloud for the open store, with the reason and the remedies
 * beside each row. Items and the loading flag come from the shared sync center state, the
 * connection from the session. The dialog filters and cuts the list for display only, while the
 * retry button is judged on the uncut items. Stock notes stand above the list because they concern
 * changes that did arrive and so are not among the waiting rows.
 */
import { CircleAlert, CircleCheck, Clock3 } from "lucide-react";
import {
  getItemOperation,
  type SyncCenterItem,
  selectRetryableSyncCenterItems,
} from "../../local-first/sync-center/syncCenterItems";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { ModalActions } from "../../ui/modal/ModalActions";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { ScreenLoading } from "../../ui/ScreenLoading";
import { useSession } from "../state/session";
import { useSyncCenter } from "../state/syncCenter";
import { ChangeRemedies } from "./ChangeRemedies";
import { StockNotes } from "./StockNotes";
import { openReversalsPanel } from "./syncCenter";
import { retryAllSyncCenterItems } from "./syncCenterActions";

/**
 * Caps the rows that are drawn, not the changes that are retried: the button below works from the
 * full list.
 */
const SHOWN_ROWS = 50;

interface PendingChangesDialogProps {
  storeId: string;
  onClose: () => void;
}

/** What this device has and the cloud doesn't, and why. */
export function PendingChangesDialog({ storeId, onClose }: PendingChangesDialogProps) {
  const isOnline = useSession((session) => session.isOnline);
  const { items, isLoading } = useSyncCenter();
  // Refused changes count as waiting too, since only the synced ones are left out.
  const waiting = items.filter(({ status }) => status !== "synced");
  // With 53 waiting this is 3, and the dialog adds "y 3 más". With 20 it is -30, which is why the
  // line is drawn only above zero.
  const hiddenCount = waiting.length - SHOWN_ROWS;
  return (
    <QuorviModal isOpen onClose={onClose} title="Sincronizacion local">
      <div className="flex flex-col gap-4">
        {!isOnline && (
          <p role="status" className="rounded-control bg-warn-ground px-3 py-2 text-warn">
            Sin conexion. Tus datos siguen guardados en este dispositivo.
          </p>
        )}
        <StockNotes storeId={storeId} />
        {isLoading && <ScreenLoading label="Cargando pendientes locales..." />}
        {!isLoading && waiting.length === 0 && (
          <p className="flex flex-col items-center gap-3 py-8 text-center text-muted">
            <CircleCheck size={32} aria-hidden className="text-good" />
            Todo está sincronizado.
          </p>
        )}
        <ul aria-label="Pendientes" className="flex flex-col divide-y divide-line">
          {waiting.slice(0, SHOWN_ROWS).map((item) => (
            <WaitingRow key={item.id} item={item} isOnline={isOnline} />
          ))}
        </ul>
        {hiddenCount > 0 && <p className="text-center text-muted text-small">y {hiddenCount} más</p>}
        <QuorviSecondaryButton onClick={openReversalsPanel}>Ver solo reversos</QuorviSecondaryButton>
        <ModalActions>
          <QuorviSecondaryButton onClick={onClose}>Cerrar</QuorviSecondaryButton>
          <QuorviPrimaryButton
            onClick={retryAllSyncCenterItems}
            disabled={selectRetryableSyncCenterItems(items, { isOnline }).length === 0}
          >
            Reintentar
          </QuorviPrimaryButton>
        </ModalActions>
      </div>
    </QuorviModal>
  );
}

/**
 * Only a conflict gets the alert icon and the stronger text; any other status that reaches this
 * row gets the clock. An item may have no operation behind it, and then there is nothing to decide
 * and no strip of buttons. ChangeRemedies checks the operation's own status again and draws
 * nothing unless that is a conflict.
 */
function WaitingRow({ item, isOnline }: { item: SyncCenterItem; isOnline: boolean }) {
  const operation = getItemOperation(item);
  const isRefused = item.status === "conflict";
  const Icon = isRefused ? CircleAlert : Clock3;
  return (
    <li className="flex gap-3 py-3">
      <Icon size={18} aria-hidden className={`mt-0.5 shrink-0 ${isRefused ? "text-bad" : "text-muted"}`} />
      <div className="min-w-0 flex-1">
        <p className="font-semibold">{item.title}</p>
        <p className={`text-small ${isRefused ? "text-ink" : "text-muted"}`}>{item.humanMessage}</p>
        {operation && (
          <div className="mt-2 flex flex-wrap gap-2">
            <ChangeRemedies operation={operation} isOnline={isOnline} />
          </div>
        )}
      </div>
    </li>
  );
}
